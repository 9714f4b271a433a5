import { useStore } from "zustand";
import { TextArea, type TextAreaProps, TextField, type TextFieldProps } from "../../kit/text-field.tsx";
import { type ActorForm, setFormField } from "./actor-form.ts";
import { useActorForm, useCreationPanel } from "./panel.ts";

/** Fields of the actor's form. Once the actor is stored they can only be read: nothing written then would reach
 *  anybody. */

type TextOf<Props> = Omit<Props, "value" | "onChange"> & { field: Exclude<keyof ActorForm, "age"> };

export function FormField({ field, ...rest }: TextOf<TextFieldProps>) {
  return <TextField {...rest} {...withoutAdvice(useField(field))} />;
}

export function FormArea({ field, ...rest }: TextOf<TextAreaProps>) {
  return <TextArea {...rest} {...withoutAdvice(useField(field))} />;
}

export function AgeField() {
  const { value, readOnly, onChange } = useField("age");
  return (
    <TextField
      type="number"
      min={0}
      label="Age"
      placeholder="—"
      value={Number.isNaN(value) ? "" : String(value)}
      readOnly={readOnly}
      onChange={(text) => onChange(Number.parseInt(text, 10))}
    />
  );
}

/** Shows colour and style; what is typed is one text for both. */
export function HairField({ placeholder }: { placeholder: string }) {
  const { creation } = useCreationPanel();
  const { hairColor, hairStyle } = useActorForm();
  const { readOnly } = useField("hairColor");
  return (
    <TextField
      label="Hair"
      placeholder={readOnly ? "—" : placeholder}
      value={[hairColor, hairStyle].filter(Boolean).join(", ")}
      readOnly={readOnly}
      onChange={(hairColor) => creation.typed.setState({ hairColor, hairStyle: "" })}
    />
  );
}

function useField<Field extends keyof ActorForm>(field: Field) {
  const { creation } = useCreationPanel();
  const value = useActorForm()[field];
  return {
    value,
    readOnly: useStore(creation.screen, ({ storedActorId }) => storedActorId !== null),
    onChange: (value: ActorForm[Field]) => setFormField(creation, field, value),
  };
}

/** In a form that is only read, the example in an empty field would be taken for what somebody wrote. */
function withoutAdvice<Field extends { readOnly: boolean }>(field: Field) {
  return field.readOnly ? { ...field, placeholder: "—" } : field;
}

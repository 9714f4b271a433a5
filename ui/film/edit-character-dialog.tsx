import { useEffect, useState } from "react";
import { knownOf, writtenAgeAndBuild } from "../../common/cast/appearance.ts";
import { Button } from "../kit/button.tsx";
import { Modal, ModalBody, ModalFooter, ModalHeader } from "../kit/modal.tsx";
import { TextArea, TextField } from "../kit/text-field.tsx";
import { type Actor, useCastStore } from "../stores/cast.ts";
import styles from "./edit-character-dialog.module.css";

export interface EditCharacterDialogProps {
  actorId: string;
  onClose: () => void;
}

/** Corrects what is written about an actor. It vanishes with them. */
export function EditCharacterDialog({ actorId, onClose }: EditCharacterDialogProps) {
  const actor = useCastStore(({ actors }) => actors.find(({ id }) => id === actorId));
  if (!actor) return null;
  return (
    <Modal label="Edit Character" escapeKey="stays" onClose={onClose}>
      <ModalHeader title="Edit Character" onClose={onClose} />
      <Vitals key={actorId} actor={actor} />
    </Modal>
  );
}

const vitals = [
  { field: "age", label: "Age", placeholder: "—" },
  { field: "gender", label: "Gender", placeholder: "male / female…" },
  { field: "ethnicity", label: "Ethnicity", placeholder: "—" },
  { field: "build", label: "Build", placeholder: "athletic, slim…" },
  { field: "height", label: "Height", placeholder: "5′10″" },
  { field: "hairColor", label: "Hair Color", placeholder: "—" },
  { field: "eyeColor", label: "Eye Color", placeholder: "—" },
  { field: "skinTone", label: "Skin Tone", placeholder: "—" },
] as const;

type Entries = Record<"name" | "description" | (typeof vitals)[number]["field"], string>;

function Vitals({ actor }: { actor: Actor }) {
  const [typed, setTyped] = useState<Partial<Entries>>({});
  const entries = { ...entriesOf(actor), ...typed };
  const [savedAt, setSavedAt] = useState(0);
  const enter = (field: keyof Entries) => (text: string) => setTyped({ ...typed, [field]: text });
  useEffect(() => {
    const timer = savedAt ? setTimeout(() => setSavedAt(0), 2000) : undefined;
    return () => clearTimeout(timer);
  }, [savedAt]);

  function save() {
    useCastStore.getState().updateActor(actor.id, changesOf(typed, actor), "Vitals updated");
    setSavedAt(performance.now());
  }
  return (
    <>
      <ModalBody>
        <div className={styles.fields}>
          <TextField
            label="Name"
            placeholder="Character name"
            value={entries.name}
            onChange={enter("name")}
            autoFocus
          />
          {vitals.map(({ field, ...words }) => (
            <TextField
              key={field}
              {...words}
              type={field === "age" ? "number" : "text"}
              value={entries[field]}
              onChange={enter(field)}
            />
          ))}
          <TextArea
            label="Description"
            placeholder="Physical details, character notes…"
            value={entries.description}
            onChange={enter("description")}
          />
        </div>
      </ModalBody>
      <ModalFooter>
        <Button tone="gold" icon={savedAt ? "check" : undefined} onClick={save}>
          {savedAt ? "Saved" : "Save"}
        </Button>
      </ModalFooter>
    </>
  );
}

export function entriesOf(actor: Actor): Entries {
  const known = knownOf(actor);
  const fields = ["name", "description", ...vitals.map(({ field }) => field)] as const;
  return Object.fromEntries(fields.map((field) => [field, String(known[field] ?? "")])) as Entries;
}

/** Name, age and gender can't be emptied. What nobody typed is as it became known by now. */
export function changesOf(typed: Partial<Entries>, actor: Actor): Partial<Actor> {
  const { name = "", age = "", gender, ...texts } = typed;
  return {
    ...texts,
    name: name.trim() || actor.name,
    gender: gender || actor.gender,
    age: actor.age,
    ...writtenAgeAndBuild({ age: Number.parseInt(age, 10), build: texts.build }),
  };
}

import { type FormEvent, useEffect, useRef, useState } from "react";
import { Button, IconButton } from "../../kit/button.tsx";
import { TextField } from "../../kit/text-field.tsx";
import styles from "./name-box.module.css";

export interface NameBoxProps {
  title: string;
  placeholder: string;
  /** Tells whether it was made: else the box stays, with the name in it. */
  onCreate: (name: string) => Promise<boolean>;
  onClose: () => void;
}

/** Asks for the name of a new item or section. */
export function NameBox({ title, placeholder, onCreate, onClose }: NameBoxProps) {
  const [name, setName] = useState("");
  const [isMaking, setMaking] = useState(false);
  const form = useRef<HTMLFormElement>(null);
  useEffect(() => void form.current?.scrollIntoView({ block: "nearest" }), []);

  async function create(event: FormEvent): Promise<void> {
    event.preventDefault();
    if (!name.trim() || isMaking) return;
    setMaking(true);
    const isMade = await onCreate(name.trim());
    setMaking(false);
    if (isMade) onClose();
  }

  return (
    <form
      ref={form}
      className={styles.box}
      onSubmit={(event) => void create(event)}
      onKeyDown={(event) => {
        if (event.key !== "Escape") return;
        event.preventDefault();
        onClose();
      }}
    >
      <TextField
        label={title}
        placeholder={placeholder}
        value={name}
        // As the name of a folder it has room on every disk, in every script.
        maxLength={80}
        onChange={setName}
        autoFocus
      />
      <Button type="submit" size="small" waiting={isMaking} disabled={!name.trim()}>
        Create
      </Button>
      <IconButton icon="close" size="small" label="Close" onClick={onClose} />
    </form>
  );
}

import { useEffect, useRef, useState } from "react";
import { isSameName } from "../../../common/screenplay/names.ts";
import { Button } from "../../kit/button.tsx";
import { Icon } from "../../kit/icon.tsx";
import { TextField } from "../../kit/text-field.tsx";
import { type Actor, useCastStore } from "../../stores/cast.ts";
import { creationsAt, endCreation } from "../create/creation.ts";
import styles from "./profile.module.css";

/** The only way out of the library. Files, voice and castings stay. */
export function DangerZone({ actor, onDeleted }: { actor: Actor; onDeleted: () => void }) {
  const [isOpen, setOpen] = useState(false);
  const [typed, setTyped] = useState("");
  const isConfirmed = isSameName(typed, actor.name);
  const zone = useRef<HTMLElement>(null);
  // It opens below everything else, and would be out of sight.
  useEffect(() => {
    if (isOpen) zone.current!.scrollIntoView({ block: "nearest" });
  }, [isOpen]);
  return (
    <section ref={zone} className={styles.danger} aria-label="Danger Zone">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => {
          setOpen(!isOpen);
          setTyped("");
        }}
      >
        Danger Zone
        <small>
          <Icon name={isOpen ? "chevron-up" : "chevron-down"} size={12} />
          {isOpen ? "collapse" : "expand"}
        </small>
      </button>
      {isOpen && (
        <>
          <p>
            Permanently delete {actor.name} from the system. This cannot be undone. Type their name to
            confirm.
          </p>
          <TextField
            aria-label="Name of the actor"
            placeholder={`Type "${actor.name}" to confirm`}
            value={typed}
            onChange={setTyped}
          />
          <Button
            tone="danger"
            icon="trash"
            disabled={!isConfirmed}
            onClick={() => {
              deleteForGood(actor.id);
              onDeleted();
            }}
          >
            Delete Actor Permanently
          </Button>
        </>
      )}
    </section>
  );
}

/** With them goes what was begun for them and never saved: its voices take up places in the account. */
export function deleteForGood(actorId: string): void {
  useCastStore.getState().deleteActor(actorId);
  creationsAt(`actor ${actorId}`).forEach(endCreation);
}

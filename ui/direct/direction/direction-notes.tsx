import { Chip } from "../../kit/chip.tsx";
import { TextArea, TextField } from "../../kit/text-field.tsx";
import { useDirectRoom } from "../room-state.ts";
import { directionChips, withDirection } from "./direction-chips.ts";
import styles from "./direction-notes.module.css";
import { directScene, useSceneDirection } from "./scene-direction.ts";

const departments = [
  { field: "castNotes", label: "🎭 Cast", placeholder: '"More tension between them"' },
  { field: "dpNotes", label: "🎥 DP", placeholder: '"Handheld, get closer"' },
  { field: "setNotes", label: "📍 Set", placeholder: '"Messier, more lived-in"' },
] as const;

/** What the director wants to be different in the next take, in the room and after a take was seen. */
export function DirectionNotes({
  view,
  examples,
  disabled = false,
  look,
}: {
  view: number;
  examples: string;
  disabled?: boolean;
  /** "wide" has the departments beside each other. */
  look: "wide" | "tall";
}) {
  const direction = useSceneDirection(view);
  const room = useDirectRoom();
  return (
    <div className={styles.notes} data-look={look}>
      <TextArea
        aria-label="Direction for next take"
        rows={look === "wide" ? 2 : 5}
        placeholder={`What do you want different?\n${examples}`}
        value={direction}
        disabled={disabled}
        onChange={(text) => directScene(view, text)}
      />
      <div className={styles.chips}>
        {directionChips.map((chip) => (
          <Chip
            key={chip}
            disabled={disabled}
            onClick={() => directScene(view, withDirection(direction, chip))}
          >
            {chip}
          </Chip>
        ))}
      </div>
      <div className={styles.departments}>
        {departments.map(({ field, label, placeholder }) => (
          <TextField
            key={field}
            label={label}
            placeholder={placeholder}
            value={room[field]}
            disabled={disabled}
            onChange={(text) => useDirectRoom.setState({ [field]: text })}
          />
        ))}
      </div>
    </div>
  );
}

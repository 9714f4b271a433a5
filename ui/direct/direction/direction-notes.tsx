import { Chip } from "../../kit/chip.tsx";
import { TextArea, TextField } from "../../kit/text-field.tsx";
import type { Direction } from "../room-state.ts";
import { directionChips, withDirection } from "./direction-chips.ts";
import styles from "./direction-notes.module.css";

const departments = [
  { field: "castNotes", label: "🎭 Cast", placeholder: '"More tension between them"' },
  { field: "dpNotes", label: "🎥 DP", placeholder: '"Handheld, get closer"' },
  { field: "setNotes", label: "📍 Set", placeholder: '"Messier, more lived-in"' },
] as const;

/** What the director wants to be different in the next take, in the room and after a take was seen. */
export function DirectionNotes({
  direction,
  onChange,
  examples,
  disabled = false,
  look,
}: {
  direction: Direction;
  onChange: (changes: Partial<Direction>) => void;
  examples: string;
  disabled?: boolean;
  /** "wide" has the departments beside each other. */
  look: "wide" | "tall";
}) {
  const { directorNotes } = direction;
  return (
    <div className={styles.notes} data-look={look}>
      <TextArea
        aria-label="Direction for next take"
        rows={look === "wide" ? 2 : 5}
        placeholder={`What do you want different?\n${examples}`}
        value={directorNotes}
        disabled={disabled}
        onChange={(text) => onChange({ directorNotes: text })}
      />
      <div className={styles.chips}>
        {directionChips.map((chip) => (
          <Chip
            key={chip}
            disabled={disabled}
            onClick={() => onChange({ directorNotes: withDirection(directorNotes, chip) })}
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
            value={direction[field]}
            disabled={disabled}
            onChange={(text) => onChange({ [field]: text })}
          />
        ))}
      </div>
    </div>
  );
}

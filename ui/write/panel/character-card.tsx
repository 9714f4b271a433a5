import { uniqueTime } from "../../../common/identifiers.ts";
import type { CharacterRecord } from "../../../common/production.ts";
import { counted } from "../../../common/words.ts";
import { Icon } from "../../kit/icon.tsx";
import { onPress } from "../../kit/on-press.ts";
import { Picture } from "../../kit/picture.tsx";
import { TextArea } from "../../kit/text-field.tsx";
import { useCastStore } from "../../stores/cast.ts";
import { useProductionStore } from "../../stores/production.ts";
import styles from "./write-panel.module.css";

/** What the writer can say about a character on its card. */
export type CardPart = "description" | "wardrobe";

export function CharacterCard({
  character,
  editing,
  onEdit,
  onDone,
  onOpen,
}: {
  character: CharacterRecord;
  editing?: CardPart;
  onEdit: (part: CardPart) => void;
  onDone: () => void;
  onOpen: () => void;
}) {
  const { id, name, description = "", defaultWardrobe } = character;
  const { updateCharacter } = useProductionStore.getState();
  const wardrobe = defaultWardrobe?.description ?? "";
  const actor = useCastStore(({ whoPlays }) => whoPlays(name));
  const count = character.scenes?.length ?? 0;

  return (
    <li className={styles.card} aria-label={name}>
      <button type="button" className={styles.who} {...onPress(onOpen)}>
        <Portrait actorId={actor?.id ?? character.castActorId} name={name} />
        <span>
          <b>{name || "No name yet"}</b>
          <small>
            {counted(count, "scene")}
            {actor && ` · ${actor.name}`}
          </small>
        </span>
      </button>
      {editing === "description" ? (
        <Words
          label={`Description of ${name}`}
          rows={4}
          placeholder="Describe the role — who they are, what drives them, how they carry themselves, what they look like. The more detail you give, the more fully realized this character will be on screen."
          value={description}
          onChange={(description) => updateCharacter(id, { description })}
          onDone={onDone}
        />
      ) : (
        <button
          type="button"
          className={styles.description}
          data-empty={description.trim() === "" || undefined}
          {...onPress(() => onEdit("description"))}
        >
          {description.trim() ||
            "Describe the role — the more detailed you are the better flushed out the character will be."}
        </button>
      )}
      {editing === "wardrobe" ? (
        <Words
          label={`Default wardrobe of ${name}`}
          rows={3}
          placeholder="e.g. Worn grey hoodie, dark jeans, scuffed work boots. Always looks like they slept in their clothes."
          value={wardrobe}
          onChange={(description) =>
            updateCharacter(id, {
              defaultWardrobe: {
                ...defaultWardrobe,
                id: defaultWardrobe?.id ?? `wardrobe_${uniqueTime()}`,
                description,
                scenes: [],
              },
            })
          }
          onDone={onDone}
        />
      ) : (
        <button
          type="button"
          className={styles.wardrobe}
          data-empty={wardrobe.trim() === "" || undefined}
          {...onPress(() => onEdit("wardrobe"))}
        >
          {wardrobe.trim() ? `👗 ${wardrobe}` : "Default wardrobe — what do they wear?"}
        </button>
      )}
    </li>
  );
}

/** Every letter is the film's at once, so there is nothing to confirm and nothing to lose. */
function Words({
  label,
  onDone,
  ...rest
}: {
  label: string;
  rows: number;
  placeholder: string;
  value: string;
  onChange: (text: string) => void;
  onDone: () => void;
}) {
  return (
    <TextArea
      {...rest}
      aria-label={label}
      autoFocus
      onBlur={onDone}
      onKeyDown={(event) => {
        if (event.key !== "Escape") return;
        event.preventDefault();
        onDone();
      }}
    />
  );
}

function Portrait({ actorId, name }: { actorId?: string | null; name: string }) {
  const photo = useProductionStore(
    (state) => state.actors.find((actor) => actor.id === actorId)?.facePhotos?.front,
  );
  const headshot = useCastStore((state) => state.actors.find((actor) => actor.id === actorId)?.headshotPath);
  const path = photo || headshot;
  return (
    <span className={styles.portrait}>
      {path ? <Picture path={path} alt={name} /> : <Icon name="user" size={18} />}
    </span>
  );
}

/*
 * Shows one role of the script and lets its name, age, gender and description be edited, next to
 * the scenes it appears in and the actor who plays it. The panel reads the role from the
 * production store, while the form inside works on drafts of its own that reach the store through
 * its save. The form is keyed by the stored values, so it starts afresh once one of them changes.
 * Whether "Saved" is shown is kept in the panel, because a save can change that key and replace
 * the form.
 */
import { useEffect, useState } from "react";
import type { CharacterRecord } from "../../../common/production.ts";
import { shownNumber } from "../../../common/screenplay/scene-numbers.ts";
import { renameCharacter } from "../../film/rename-character.ts";
import { Button } from "../../kit/button.tsx";
import { Icon } from "../../kit/icon.tsx";
import { EmptyState } from "../../kit/panel.tsx";
import { Select } from "../../kit/select.tsx";
import { TextArea, TextField } from "../../kit/text-field.tsx";
import { useCastStore } from "../../stores/cast.ts";
import { useProductionStore } from "../../stores/production.ts";
import styles from "./role-detail.module.css";

/** Says who a role is. */
export function RoleDetailPanel({ characterId, onBack }: { characterId: string; onBack: () => void }) {
  const role = useProductionStore((state) => state.characters.find(({ id }) => id === characterId));
  // The cast is looked up by the role's name, not by its id, so a role that is gone has no name to
  // ask with.
  const actor = useCastStore(({ whoPlays }) => role && whoPlays(role.name));
  const script = useProductionStore((state) => state.scenes);
  const [savedAt, setSavedAt] = useState(0);
  useEffect(() => {
    // Zero means that nothing is shown. A second save within two seconds brings a new time, which
    // clears the old timer and starts the two seconds again.
    const timer = savedAt ? setTimeout(() => setSavedAt(0), 2000) : undefined;
    return () => clearTimeout(timer);
  }, [savedAt]);
  // Stands below the hooks, since React needs the same hooks in each render, whether the role
  // exists or not.
  if (!role) return <EmptyState icon="user" title="Role not found." />;

  const { name, age, gender, description } = role;
  // A scene without a shown number is left out. The comparison is needed because a plain sort
  // orders as text and would put 10 before 2.
  const scenes = role.scenes.flatMap((scene) => shownNumber(script, scene) ?? []).sort((a, b) => a - b);
  return (
    <article className={styles.detail}>
      <header>
        <Button tone="quiet" size="small" icon="arrow-left" onClick={onBack}>
          Back
        </Button>
        <h1>ROLE: {name}</h1>
        {savedAt > 0 && (
          <span role="status">
            <Icon name="check" size={14} />
            Saved
          </span>
        )}
      </header>
      <RoleForm
        // What else the script brings to the role must not take away what is being written.
        key={[characterId, name, age, gender, description].join("\n")}
        role={role}
        onSaved={() => setSavedAt(performance.now())}
        onBack={onBack}
      >
        <p>Appears in: {scenes.length > 0 ? `Scene ${scenes.join(", ")}` : "No scenes yet"}</p>
        <p>Cast as: {actor?.name ?? "Uncast"}</p>
      </RoleForm>
    </article>
  );
}

const sexes = ["Male", "Female", "Non-binary", "Any"];

function RoleForm({
  role,
  onSaved,
  onBack,
  children,
}: {
  role: CharacterRecord;
  onSaved: () => void;
  onBack: () => void;
  children: React.ReactNode;
}) {
  const [name, setName] = useState(role.name);
  const [age, setAge] = useState(role.age ?? "");
  const [gender, setGender] = useState(role.gender ?? "");
  const [description, setDescription] = useState(role.description ?? "");
  // Case is ignored: a stored "female" selects "Female". A word that isn't in the list becomes an
  // option of its own, so that the field can show it and saving doesn't lose it.
  const known = sexes.find((sex) => sex.toLowerCase() === gender.toLowerCase());
  const options = known || !gender ? sexes : [...sexes, gender];

  async function save(): Promise<void> {
    const { updateCharacter, getCharacterById } = useProductionStore.getState();
    // The details go in before the rename, after which this id may be gone. Blank fields are
    // stored as undefined, not as empty text.
    updateCharacter(role.id, {
      age: age.trim() || undefined,
      gender: gender.trim() || undefined,
      description: description.trim() || undefined,
    });
    await renameCharacter(role, name);
    // Asked anew, because the role in hand is the one from the last render and knows nothing of
    // the rename.
    const saved = getCharacterById(role.id);
    // Two roles may be one now.
    if (!saved) return onBack();
    // The name that was kept may differ from the one that was typed.
    setName(saved.name);
    onSaved();
  }
  return (
    <>
      <div className={styles.form}>
        <TextField label="Name" value={name} onChange={setName} />
        <TextField label="Age" placeholder="e.g. 30s, 45, mid-20s" value={age} onChange={setAge} />
        <Select
          label="Sex"
          options={[
            { value: "", label: "Unspecified" },
            ...options.map((value) => ({ value, label: value })),
          ]}
          value={known ?? gender}
          onChange={setGender}
        />
        <TextArea
          label="Description"
          rows={6}
          placeholder="Physical description, personality, backstory, key traits..."
          value={description}
          onChange={setDescription}
        />
        {children}
      </div>
      <footer>
        <Button size="large" onClick={onBack}>
          Back to Audition
        </Button>
        <Button tone="gold" size="large" onClick={save}>
          Save Changes
        </Button>
      </footer>
    </>
  );
}

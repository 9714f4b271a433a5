import { useMemo, useState } from "react";
import { Button } from "../../kit/button.tsx";
import { faceOf, Icon } from "../../kit/icon.tsx";
import { ImageSlot } from "../../kit/image-slot.tsx";
import { Picture } from "../../kit/picture.tsx";
import { ChooseImageDialog } from "../../pictures/choose-image-dialog.tsx";
import { type Actor, useCastStore } from "../../stores/cast.ts";
import { useProductionStore } from "../../stores/production.ts";
import styles from "./face-swap.module.css";

interface CastFace {
  actor: Actor;
  characterName: string;
}

/** Whose face it is to be. */
export function ReplacementFace({
  sceneNumber,
  path,
  onChange,
  isCapturing,
  onCapture,
}: {
  sceneNumber: number;
  path: string | null;
  onChange: (path: string | null) => void;
  isCapturing: boolean;
  onCapture: (isCapturing: boolean) => void;
}) {
  const { inScene, others } = useCastFaces(sceneNumber);
  const [isChoosing, setChoosing] = useState(false);
  const choose = () => setChoosing(true);
  const faces = (title: string, cast: CastFace[]) =>
    cast.length > 0 && (
      <>
        <h4>{title}</h4>
        <div className={styles.cast}>
          {cast.map(({ actor, characterName }) => (
            <CastFaceChip
              key={actor.id}
              actor={actor}
              label={characterName}
              isSelected={Boolean(path) && actor.headshotPath === path}
              onSelect={() => (actor.headshotPath ? onChange(actor.headshotPath) : choose())}
            />
          ))}
        </div>
      </>
    );
  return (
    <section>
      <h3>Step 2 — Select replacement face</h3>
      <div className={styles.row}>
        <div className={styles.chosen}>
          <ImageSlot
            label={path ? "Replacement face" : "Add photo"}
            aspect={1}
            picture={path}
            onPress={path ? undefined : choose}
            onRemove={path ? () => onChange(null) : undefined}
          />
        </div>
        {path
          ? "Replacement face selected ✓"
          : "Choose from cast below, capture from scene, or upload a photo"}
      </div>
      {faces("In this scene", inScene)}
      {faces("Other cast", others.slice(0, 10))}
      <div className={styles.row}>
        <Button size="small" aria-pressed={isCapturing} onClick={() => onCapture(!isCapturing)}>
          📹 Capture from scene
        </Button>
        <Button size="small" onClick={choose}>
          + Upload or pick from library
        </Button>
      </div>
      <small>Best results: front-facing frame, face clearly visible, no motion blur.</small>
      {isChoosing && <ChooseImageDialog onSelect={onChange} onClose={() => setChoosing(false)} />}
    </section>
  );
}

function CastFaceChip({
  actor: { name, gender, headshotPath },
  label,
  isSelected,
  onSelect,
}: {
  actor: Actor;
  label: string;
  isSelected: boolean;
  onSelect: () => void;
}) {
  return (
    <button type="button" aria-pressed={isSelected} data-tip={name} onClick={onSelect}>
      {headshotPath ? (
        <Picture path={headshotPath} alt="" loading="lazy" />
      ) : (
        <Icon name={faceOf(gender)} size={24} />
      )}
      <span>{label}</span>
    </button>
  );
}

/** Everybody who plays in the film, once, under their first role. */
function useCastFaces(sceneNumber: number): { inScene: CastFace[]; others: CastFace[] } {
  const characters = useProductionStore((state) => state.characters);
  const assignments = useCastStore((state) => state.castAssignments);
  const actors = useCastStore((state) => state.actors);
  // biome-ignore lint/correctness/useExhaustiveDependencies: who plays what is read from these.
  return useMemo(() => {
    const { whoPlays } = useCastStore.getState();
    const cast = new Map<string, CastFace & { isInScene: boolean }>();
    for (const { name: characterName, scenes } of characters) {
      const actor = whoPlays(characterName);
      if (!actor) continue;
      const known = cast.get(actor.id) ?? { actor, characterName, isInScene: false };
      cast.set(actor.id, { ...known, isInScene: known.isInScene || (scenes ?? []).includes(sceneNumber) });
    }
    const { true: inScene = [], false: others = [] } = Object.groupBy(cast.values(), ({ isInScene }) =>
      isInScene ? "true" : "false",
    );
    return { inScene, others };
  }, [characters, assignments, actors, sceneNumber]);
}

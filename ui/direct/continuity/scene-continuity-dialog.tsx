import { useState } from "react";
import { sceneKey } from "../../../common/continuity.ts";
import { buildCharacterPackages } from "../../../common/direct/scene-cast.ts";
import { placeInWords } from "../../../common/direct/scene-place.ts";
import { failure } from "../../../common/result.ts";
import { shownHeading } from "../../../common/screenplay/headings.ts";
import { bridge } from "../../bridge.ts";
import { Button } from "../../kit/button.tsx";
import { Badge } from "../../kit/chip.tsx";
import { Modal, ModalBody, ModalHeader } from "../../kit/modal.tsx";
import { EmptyState, ErrorBox, PanelHeading } from "../../kit/panel.tsx";
import { Signs } from "../../kit/signs.tsx";
import { TextArea } from "../../kit/text-field.tsx";
import { useCastStore } from "../../stores/cast.ts";
import { ifSameProject, projectToken } from "../../stores/film.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { filmRecords } from "../film-records.ts";
import { describePlace, dressRole, locationOf } from "../scene/scene-changes.ts";
import { useAcceptedShots } from "./accepted-shots.ts";
import { CharacterCard } from "./character-card.tsx";
import styles from "./continuity.module.css";
import { continuityRows, lockedLooks } from "./rows.ts";

export interface SceneContinuityDialogProps {
  sceneNumber: number;
  sceneHeading: string;
  onClose: () => void;
}

/** How a scene's place and people look in all of its takes. Words count at once, pictures once the scene is locked. */
export function SceneContinuityDialog({ sceneNumber, sceneHeading, onClose }: SceneContinuityDialogProps) {
  const key = sceneKey(sceneNumber);
  const record = useProjectStore((state) => state.sceneContinuity[key]);
  const { scenes } = useProductionStore();
  useCastStore();
  const [accepted, accept] = useAcceptedShots(sceneNumber);
  const [typed, setTyped] = useState<{ location?: string; wardrobes: Record<string, string> }>({
    wardrobes: {},
  });
  const [isLocking, setLocking] = useState(false);
  const [problem, setProblem] = useState<string>();

  const scene = scenes.find(({ number }) => number === sceneNumber);
  const cast = buildCharacterPackages(filmRecords(), scene);
  const rows = continuityRows(cast, record, { wardrobes: typed.wardrobes, accepted });
  const location = typed.location ?? placeInWords(record, locationOf(sceneNumber));
  const waiting = rows.filter(({ bodyShot, approved }) => bodyShot && !approved).length;
  const isLocked = Boolean(record?.locked);

  async function lockSceneContinuity(): Promise<void> {
    const film = projectToken();
    const characters = rows.map(({ actorId, wardrobeDescription, bodyShot, approved }) => ({
      ...{ actorId, wardrobeDescription, bodyShot, approved },
    }));
    setLocking(true);
    setProblem(undefined);
    const answer = await bridge()!
      .continuityLockScene(
        { sceneNumber, locationDescription: location, characters },
        { projectPath: useProjectStore.getState().currentProject?.path ?? null },
      )
      .catch(failure);
    setLocking(false);
    if (!answer.success) {
      console.error("[continuity] Lock failed:", answer.error);
      return setProblem(answer.error ?? "The scene could not be locked.");
    }
    ifSameProject(film, () => {
      useProjectStore.getState().setSceneContinuity(key, {
        locked: true,
        lockedAt: new Date().toISOString(),
        locationDescription: location,
        characters: lockedLooks(rows),
      });
      accept([]);
    });
  }

  return (
    <Modal label="Scene Continuity" place="right" width={420} onClose={onClose}>
      <ModalHeader
        title="🔒 Scene Continuity"
        subtitle={<span className={styles.heading}>{shownHeading(sceneHeading)}</span>}
        onClose={onClose}
      >
        {isLocked && <Badge colour="var(--green)">LOCKED</Badge>}
      </ModalHeader>
      <ModalBody>
        <PanelHeading title="Location" />
        <TextArea
          aria-label="Location"
          value={location}
          onChange={(text) => {
            setTyped({ ...typed, location: text });
            describePlace(sceneNumber, text);
          }}
          placeholder="Describe the look of this location — architecture, lighting, mood, time of day. Feeds into character shot backgrounds."
        />
        <PanelHeading title="Characters in This Scene" />
        {rows.length === 0 && (
          <EmptyState text="No cast assigned to this scene. Assign actors in the Cast tab first." />
        )}
        {rows.map((row) => (
          <CharacterCard
            key={row.characterId}
            row={row}
            sceneNumber={sceneNumber}
            location={location}
            onWardrobe={(text) => {
              setTyped({ ...typed, wardrobes: { ...typed.wardrobes, [row.characterId]: text } });
              dressRole(sceneNumber, row, text);
            }}
            onAccept={(path) => accept([...accepted, path])}
          />
        ))}
      </ModalBody>
      <footer className={styles.foot}>
        {waiting > 0 && (
          <p className={styles.warning}>
            {waiting} character {waiting === 1 ? "shot" : "shots"} waiting for approval.
          </p>
        )}
        {problem && <ErrorBox message={problem} />}
        <Button
          tone="gold"
          size="large"
          disabled={rows.length === 0}
          waiting={isLocking}
          onClick={() => void lockSceneContinuity()}
        >
          {isLocked ? "Re-lock Scene Continuity" : "Lock Scene Continuity"}
        </Button>
        {isLocked && record?.lockedAt ? (
          <small>
            <Signs>✓</Signs> Locked · Body shots active as Kling element references
          </small>
        ) : (
          rows.some(({ bodyShot }) => bodyShot) && (
            <small>Lock saves body shots as element references for all renders of this scene.</small>
          )
        )}
      </footer>
    </Modal>
  );
}

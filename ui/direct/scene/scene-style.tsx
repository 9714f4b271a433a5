import { useState } from "react";
import { type SceneStyleOverride, sceneKey } from "../../../common/continuity.ts";
import { lookPresets } from "../../../common/looks/look-presets.ts";
import { Button } from "../../kit/button.tsx";
import { TextArea } from "../../kit/text-field.tsx";
import { Tile } from "../../kit/tile.tsx";
import { useProjectStore } from "../../stores/project.ts";
import styles from "./scene.module.css";
import { changeScene } from "./scene-changes.ts";

/** A look that the scene has of its own. It counts once it is saved. */
export function SceneStyleEditor({ sceneNumber, onClose }: { sceneNumber: number; onClose: () => void }) {
  const saved = useProjectStore((state) => state.sceneContinuity[sceneKey(sceneNumber)]?.styleOverride);
  const [style, setStyle] = useState({
    personalStyle: saved?.personalStyle ?? "",
    lookStyle: saved?.lookStyle ?? "",
    customDescription: saved?.customDescription ?? "",
  });
  const save = (styleOverride: SceneStyleOverride | null) => {
    changeScene(sceneNumber, { styleOverride });
    onClose();
  };
  return (
    <section className={styles.style} aria-label="Scene Style">
      <TextArea
        aria-label="Directing style of this scene"
        autoFocus
        rows={2}
        placeholder="Override directing style for this scene… e.g. handheld, intimate, with the restless energy of a live broadcast"
        value={style.personalStyle}
        onChange={(personalStyle) => setStyle({ ...style, personalStyle })}
      />
      <div className={styles.looks}>
        {lookPresets
          .filter(({ contentMode }) => contentMode === "live-action")
          .map(({ id, name, summary }) => {
            const isChosen = style.lookStyle === id;
            return (
              <Tile
                key={id}
                title={name}
                data-tip={summary}
                selected={isChosen}
                onClick={() => setStyle({ ...style, lookStyle: isChosen ? "" : id })}
              />
            );
          })}
      </div>
      <TextArea
        aria-label="Look of this scene"
        rows={2}
        placeholder="Custom description… (e.g. Shot entirely in mirrors, dreamy and fragmented)"
        value={style.customDescription}
        onChange={(customDescription) => setStyle({ ...style, customDescription })}
      />
      <div className={styles.buttons}>
        <Button size="small" tone="quiet" onClick={() => save(null)}>
          Clear Override
        </Button>
        <Button size="small" onClick={() => save(style)}>
          Save Scene Style
        </Button>
      </div>
    </section>
  );
}

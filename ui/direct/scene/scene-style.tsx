import { type SceneStyleOverride, sceneKey } from "../../../common/continuity.ts";
import { lookPresets } from "../../../common/looks/look-presets.ts";
import { Button } from "../../kit/button.tsx";
import { TextArea } from "../../kit/text-field.tsx";
import { Tile } from "../../kit/tile.tsx";
import { useProjectStore } from "../../stores/project.ts";
import styles from "./scene.module.css";
import { changeScene } from "./scene-changes.ts";

/** A look that the scene has of its own. It counts at once, as all else on the card: ACTION may be pressed next. */
export function SceneStyleEditor({ sceneNumber, onClose }: { sceneNumber: number; onClose: () => void }) {
  const style = useProjectStore((state) => state.sceneContinuity[sceneKey(sceneNumber)]?.styleOverride);
  const change = (fields: SceneStyleOverride) =>
    changeScene(sceneNumber, { styleOverride: { ...style, ...fields } });
  const clear = () => {
    changeScene(sceneNumber, { styleOverride: null });
    onClose();
  };
  return (
    <section className={styles.style} aria-label="Scene Style">
      <TextArea
        aria-label="Directing style of this scene"
        autoFocus
        rows={2}
        placeholder="Override directing style for this scene… e.g. handheld, intimate, with the restless energy of a live broadcast"
        value={style?.personalStyle ?? ""}
        onChange={(personalStyle) => change({ personalStyle })}
      />
      <div className={styles.looks}>
        {lookPresets
          .filter(({ contentMode }) => contentMode === "live-action")
          .map(({ id, name, summary }) => {
            const isChosen = style?.lookStyle === id;
            return (
              <Tile
                key={id}
                title={name}
                data-tip={summary}
                selected={isChosen}
                onClick={() => change({ lookStyle: isChosen ? "" : id })}
              />
            );
          })}
      </div>
      <TextArea
        aria-label="Look of this scene"
        rows={2}
        placeholder="Custom description… (e.g. Shot entirely in mirrors, dreamy and fragmented)"
        value={style?.customDescription ?? ""}
        onChange={(customDescription) => change({ customDescription })}
      />
      <div className={styles.buttons}>
        <Button size="small" tone="quiet" onClick={clear}>
          Clear Override
        </Button>
        <Button size="small" onClick={onClose}>
          Save Scene Style
        </Button>
      </div>
    </section>
  );
}

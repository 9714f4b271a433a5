import { useState } from "react";
import { sceneKey } from "../../../common/continuity.ts";
import { clipOf, maxSceneLengthSecs } from "../../../common/direct/scene-length.ts";
import { sceneName } from "../../../common/screenplay/scene-numbers.ts";
import { seedanceSingleTakeMaxSecs } from "../../../common/seedance.ts";
import { Button } from "../../kit/button.tsx";
import { TextField } from "../../kit/text-field.tsx";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { runAction } from "../action.ts";
import { engineFor } from "../render-price.ts";
import { type DialogueOverflowNotice, useDirectRoom } from "../room-state.ts";
import styles from "./run.module.css";

/** Nothing was filmed, because not all that is said would fit. */
export function DialogueNotice() {
  const notice = useDirectRoom((state) => state.dialogueOverflow);
  return notice && <OpenNotice key={`${notice.sceneNumber} ${notice.secs}`} {...notice} />;
}

function OpenNotice({ action, sceneNumber, secs, longLine, suggestSecs }: DialogueOverflowNotice) {
  const isOnSeedance = engineFor(action).engine === "seedance25";
  const longest = isOnSeedance ? seedanceSingleTakeMaxSecs : maxSceneLengthSecs;
  const suggested = Math.min(longest, suggestSecs);
  const [length, setLength] = useState(String(suggested));
  const scenes = useProductionStore((state) => state.scenes);
  const setSceneLength = useProjectStore((state) => state.setSceneDurationSecs);
  const close = () => useDirectRoom.setState({ dialogueOverflow: null });

  function tryAgain(): void {
    const chosen = Math.round(Number(length)) || secs;
    setSceneLength(sceneKey(sceneNumber), Math.min(longest, Math.max(1, chosen)));
    void runAction(action);
  }

  // One of the queue may be meant.
  const scene = sceneNumber === action.sceneNumber ? "" : `${sceneName(scenes, sceneNumber)}: `;
  return (
    <section className={styles.notice} role="alert">
      <b>
        💬 {scene}Too much dialogue for {clipOf(secs)}
      </b>
      {longLine || secs >= longest ? (
        <>
          <p>{longLine ? splitSpeech : isOnSeedance ? leaveSeedance : splitScene}</p>
          <Button size="small" onClick={close}>
            OK — I'll edit the script
          </Button>
        </>
      ) : (
        <>
          <p>
            There's too much dialogue to fit in {clipOf(secs)} — the render would fail partway. Try making the
            scene longer, roughly {suggested}
            {suggested < longest && `–${Math.min(longest, suggested + 15)}`} seconds, so every line gets
            screen time.
          </p>
          <form
            className={styles.longer}
            onSubmit={(event) => {
              event.preventDefault();
              tryAgain();
            }}
          >
            <span>Scene length</span>
            <TextField
              aria-label="Scene length"
              type="number"
              min={15}
              max={longest}
              step={15}
              value={length}
              onChange={setLength}
            />
            <span>s</span>
            <Button size="small" type="submit">
              Try again
            </Button>
            <Button size="small" tone="quiet" onClick={close}>
              Cancel
            </Button>
          </form>
        </>
      )}
    </section>
  );
}

const splitSpeech =
  "One speech in this scene is very long — even a longer scene can't fit it into a single shot. Split it into shorter lines in the script, then try again.";
const splitScene = "No scene can be longer. Split it into two in the script, then try again.";
const leaveSeedance =
  "Seedance films nothing longer. Use Kling 3, or split the scene into two in the script.";

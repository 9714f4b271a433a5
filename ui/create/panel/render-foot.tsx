import { useState } from "react";
import { counted } from "../../../common/words.ts";
import { forgetFailure } from "../../film/orders.ts";
import { Button } from "../../kit/button.tsx";
import { Icon } from "../../kit/icon.tsx";
import { ErrorBox } from "../../kit/panel.tsx";
import { rehearsalTip } from "../../kit/rehearsal.tsx";
import { RunCard } from "../../kit/run-card.tsx";
import { Signs } from "../../kit/signs.tsx";
import type { Step } from "../../kit/steps.tsx";
import { useProjectStore } from "../../stores/project.ts";
import { Notice } from "./notice.tsx";
import { isActive, isFromRehearsal } from "./render.ts";
import styles from "./render-foot.module.css";
import { modeOf } from "./render-modes.ts";
import { type CreateRender, isRendering, useCreateRender } from "./render-state.ts";
import { useCreateSettings } from "./settings.ts";
import { forgetDroppedPhoto, useDroppedPhoto, useIsCopying } from "./slots.ts";

/** Stands below everything else and never scrolls away. */
export function RenderFoot({ isReady, onRender }: { isReady: boolean; onRender: () => void }) {
  const { model, refs, imageCount } = useCreateSettings();
  const world = useProjectStore((state) => state.worldBuilder);
  const render = useCreateRender();
  const isOn = isRendering(render.phase);
  const isCopying = useIsCopying();
  const { engine, costPerImage, refSlots } = modeOf(model);
  const isSheet = model === "char-sheet";
  const isAgain = render.outputs.length > 0;
  return (
    <footer className={styles.foot}>
      {isOn && <RunCard steps={progress(render.phase, refSlots)} />}
      {render.phase === "error" && (
        <ErrorBox
          message={
            <>
              <b>Render failed</b> {render.error}
            </>
          }
          onRetry={() => forgetFailure("render", model)}
        />
      )}
      {refs.map((_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a slot is its place.
        <RefusedPhoto key={index} index={index} />
      ))}
      {render.warning && <Notice>{render.warning.replace(/^⚠ */, "")}</Notice>}
      {model === "expand" && !refs[0] && (
        <Notice>
          REFINE works best with a reference image. You can still generate, but results may not meet
          expectations.
        </Notice>
      )}
      {isFromRehearsal(world) && (
        <Notice>
          This film's world was trained in a rehearsal and has to be trained anew. Until then, pictures are
          painted without it.
        </Notice>
      )}
      {isActive(world) && (
        <p className={styles.world}>
          <Signs>🌐</Signs> <b>World Active</b> · {world.triggerWord}
        </p>
      )}
      <Button
        tone={isOn ? "plain" : "gold"}
        size="large"
        disabled={!isOn && (!isReady || isCopying)}
        waiting={isOn}
        onClick={onRender}
      >
        {isOn
          ? "RENDERING…"
          : isSheet
            ? isAgain
              ? "BUILD AGAIN"
              : "BUILD REFERENCE SHEET"
            : isAgain
              ? "RENDER AGAIN"
              : "RENDER"}
      </Button>
      {!isOn && (
        <div className={styles.price}>
          {model === "characters" && render.sentPrompt && (
            <SentPrompt key={render.sentPrompt} prompt={render.sentPrompt} />
          )}
          <span data-tip={isReady ? rehearsalTip : undefined}>
            {isCopying
              ? "Copying…"
              : isReady
                ? `~$${(imageCount * costPerImage).toFixed(2)} est. · ${counted(imageCount, "image")} · ${engine}`
                : "Complete the steps above to unlock rendering"}
          </span>
        </div>
      )}
    </footer>
  );
}

/** Its slot is too small for the words, and may be out of sight. */
function RefusedPhoto({ index }: { index: number }) {
  const problem = useDroppedPhoto(index)?.problem;
  return problem && <ErrorBox message={problem} onDismiss={() => forgetDroppedPhoto(index)} />;
}

function SentPrompt({ prompt }: { prompt: string }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <button type="button" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
        View generated prompt <Icon name={isOpen ? "chevron-up" : "chevron-down"} size={12} />
      </button>
      {isOpen && <pre>{prompt}</pre>}
    </>
  );
}

/** Modes without pictures to go by begin with the painting. */
function progress(phase: CreateRender["phase"], refSlots: number): Step[] {
  const steps = [
    ...(refSlots > 0
      ? [["uploading", refSlots === 9 ? "Uploading references…" : "Uploading reference…"] as const]
      : []),
    ["generating", "Generating…"] as const,
    ["done", "Done!"] as const,
  ];
  const present = steps.findIndex(([id]) => id === phase);
  return steps.map(([, label], index) => ({
    label,
    state: phase === "done" || index < present ? "done" : index === present ? "active" : "waiting",
  }));
}

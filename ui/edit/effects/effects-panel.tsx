import { useEffect } from "react";
import type { EffectQueueItem } from "../../../common/edit/effect-queue.ts";
import { restyleLengthTrouble } from "../../../common/edit/restyle-length.ts";
import { dollars, plainPrices } from "../../../common/prices.ts";
import { counted } from "../../../common/words.ts";
import { Button, IconButton } from "../../kit/button.tsx";
import type { DraggedClip } from "../../kit/drag.ts";
import { useDrop } from "../../kit/drop-zone.tsx";
import { Icon } from "../../kit/icon.tsx";
import { ErrorBox } from "../../kit/panel.tsx";
import { rehearsalTip } from "../../kit/rehearsal.tsx";
import { ProgressBar } from "../../kit/steps.tsx";
import { TextArea } from "../../kit/text-field.tsx";
import { ClipThumbnail } from "../../media/clip-media.tsx";
import { useMediaBinStore } from "../../stores/media-bin.ts";
import { fileOfClip } from "../../stores/timeline/clip-file.ts";
import styles from "./effects.module.css";
import {
  applyEffect,
  changeEffects,
  type Effects,
  forgetProblems,
  presetOf,
  promptOf,
  restyle,
  secondsToPay,
  takeClips,
  useEffects,
} from "./restyle.ts";
import { restylePresets } from "./restyle-presets.ts";

/** Clips get another light, weather or style here. */
export function EffectsPanel() {
  const effects = useEffects();
  const { clip, queue, presetId, custom, running, late, failed } = effects;
  const isRunning = running !== undefined;
  const count = queue.length + 1;
  const isTrouble = clip && !isRunning && clipsToRestyle(effects).length === 0;
  const trouble = isTrouble ? restyleLengthTrouble(clip.duration) : undefined;
  const pending = useMediaBinStore((state) => state.pendingEffectClips);
  useEffect(() => {
    if (pending.length === 0 || isRunning) return;
    takeClips(pending);
    useMediaBinStore.getState().clearEffectQueue();
  }, [pending, isRunning]);

  return (
    <section className={styles.effects} aria-label="Effects">
      <header>
        <Icon name="sparkle" size={12} full />
        Effects
        {clip && count > 1 && !isRunning && <small className={styles.count}>{counted(count, "clip")}</small>}
      </header>
      <div className={styles.choice}>
        <Place effects={effects} />
        {late.map(({ id, about }) => (
          <small key={id} role="status">
            {`${beingApplied(about)} to ${about.clip?.name ?? "a clip"}…`}
          </small>
        ))}
        {failed.length > 0 && (
          <ErrorBox
            message={failed.map(problemOf).join("\n")}
            retry="Try again"
            onRetry={isRunning ? undefined : () => void restyle(failed.map(({ about }) => about))}
            onDismiss={forgetProblems}
          />
        )}
        {clip && (
          <>
            <small>Choose Effect</small>
            <div className={styles.presets}>
              {restylePresets.map(({ id, icon, label }) => (
                <button
                  key={id}
                  type="button"
                  disabled={isRunning}
                  aria-pressed={id === presetId}
                  onClick={() => changeEffects({ presetId: id === presetId ? null : id })}
                >
                  <span>{icon}</span>
                  {label}
                </button>
              ))}
            </div>
            <TextArea
              label="Custom"
              rows={2}
              placeholder="e.g. add storm clouds, make it feel underwater"
              disabled={isRunning}
              value={custom}
              onChange={(custom) => changeEffects({ custom })}
            />
          </>
        )}
      </div>
      {clip && (
        <footer>
          {trouble ? <small>{trouble}</small> : <Standing effects={effects} />}
          <Button
            tone={isRunning ? "plain" : "gold"}
            waiting={isRunning}
            disabled={!isRunning && (Boolean(trouble) || !promptOf(effects))}
            onClick={() => void applyEffect()}
          >
            {wordsOf(effects)}
          </Button>
        </footer>
      )}
    </section>
  );
}

function problemOf({ about: { clip }, answer }: Effects["failed"][number]): string {
  return [clip?.name, answer.error].filter(Boolean).join(": ");
}

function Place({ effects: { clip, queue, running } }: { effects: Effects }) {
  const isRunning = running !== undefined;
  const { isOver, zone } = useDrop({
    accepts: ["clips"],
    disabled: isRunning,
    onDrop({ clips = [] }) {
      const items = clips.flatMap(effectItem);
      if (clips.length === 1 && items.length === 1) takeClips(items);
    },
  });
  if (!clip) {
    return (
      <div {...zone} className={styles.zone}>
        <b>{isOver ? "Drop to restyle" : "Drag clip here"}</b>
        <small>or right-click in timeline</small>
      </div>
    );
  }
  return (
    <div {...zone} className={styles.zone} data-full="">
      <ClipThumbnail filePath={clip.filePath} />
      <div>
        <b data-tip={clip.name}>{clip.name}</b>
        <small>{`${clip.duration.toFixed(1)}s`}</small>
        {queue.length > 0 && !isRunning && <small>{`+${queue.length} more queued`}</small>}
      </div>
      {!isRunning && <IconButton icon="close" size="small" label="Remove" onClick={() => takeClips([])} />}
    </div>
  );
}

function effectItem({ type, id, name, duration }: DraggedClip): EffectQueueItem | [] {
  if (type !== "take" && type !== "imported_video") return [];
  const filePath = fileOfClip({ sourceType: type, sourceId: id });
  return filePath ? { type, id, name, duration, filePath } : [];
}

/** What it will cost, how far it is, or what has come of it. */
function Standing({ effects }: { effects: Effects }) {
  const { running, succeeded } = effects;
  if (running) {
    const { at, of } = running;
    if (of <= 1) return null;
    const share = (at - 1) / of;
    return (
      <>
        <small>{`Processing ${at} of ${of} · ${Math.round(100 * share)}%`}</small>
        <ProgressBar label="Effects" value={share} />
      </>
    );
  }
  const clips = clipsToRestyle(effects);
  const seconds = clips.reduce((sum, clip) => sum + secondsToPay(clip), 0);
  return (
    <>
      {succeeded > 0 && (
        <small role="status">
          {succeeded === 1 ? "Added to Clip Bin" : `${succeeded} clips added to Clip Bin`}
        </small>
      )}
      <small data-tip={rehearsalTip}>
        ~{dollars(seconds * plainPrices.restylePerSecond)} estimated
        {clips.length > 1 && ` for ${clips.length} clips`}
      </small>
    </>
  );
}

function beingApplied({ presetId }: Pick<Effects, "presetId">): string {
  return ["Applying", presetOf(presetId)?.label].filter(Boolean).join(" ");
}

/** Of several clips those are restyled that can be. */
function clipsToRestyle({ clip, queue }: Effects): EffectQueueItem[] {
  return [clip!, ...queue].filter(({ duration }) => !restyleLengthTrouble(duration));
}

function wordsOf(effects: Effects): string {
  const { presetId, running } = effects;
  if (running) {
    return running.of > 1 ? `Processing ${running.at} of ${running.of}…` : `${beingApplied(running)}…`;
  }
  const label = presetOf(presetId)?.label;
  const count = clipsToRestyle(effects).length;
  if (count > 1) return `Apply to All (${count} clips)`;
  return label ? `Apply ${label}` : "Apply Effect";
}

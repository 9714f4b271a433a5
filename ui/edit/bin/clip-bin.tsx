import { type DragEvent, type MouseEvent, type PointerEvent, useMemo, useState } from "react";
import { shownHeading } from "../../../common/screenplay/headings.ts";
import { inScriptOrder, sceneName } from "../../../common/screenplay/scene-numbers.ts";
import type { TakeRating, TakeRecord } from "../../../common/takes.ts";
import { addsToChoice, isRightClickOfMac } from "../../kit/clicks.ts";
import type { DraggedClip } from "../../kit/drag.ts";
import { startDrag } from "../../kit/drag.ts";
import { useDrop } from "../../kit/drop-zone.tsx";
import { Icon } from "../../kit/icon.tsx";
import { Menu } from "../../kit/menu.tsx";
import { EmptyState, ErrorBox } from "../../kit/panel.tsx";
import { Rating } from "../../kit/rating.tsx";
import { useImportedMediaStore } from "../../stores/imported-media.ts";
import { useMediaBinStore } from "../../stores/media-bin.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useTakesStore } from "../../stores/takes.ts";
import { takeName } from "../../stores/timeline/source-clip.ts";
import styles from "./bin.module.css";
import { ClipBinTakeCard, ImportedSound, ImportedVideoCard } from "./cards.tsx";
import { Column, columnWidth } from "./column.tsx";
import { deleteTake } from "./delete-take.ts";
import { forgetImportProblem, importDroppedFilesToBin, useImports } from "./import-files.ts";
import { useInSight } from "./in-sight.ts";
import { useMarquee } from "./marquee.tsx";
import { nothingChosen, pressed } from "./selection.ts";

/** All that can be cut: the takes of every scene, and what was brought in from outside. */
export function ClipBin() {
  const scenes = useProductionStore((state) => state.scenes);
  const takes = useTakesStore((state) => state.takes);
  const { videos, audios } = useImportedMediaStore();
  const groups = useMemo(() => groupsOf(takes, inScriptOrder(scenes)), [takes, scenes]);
  const inOrder = useMemo(() => groups.flatMap(([, takes]) => takes), [groups]);
  const [folded, setFolded] = useState<ReadonlySet<number>>(new Set());
  const [selection, setSelection] = useState(nothingChosen);
  const [menu, setMenu] = useState<{ take: TakeRecord; at: { x: number; y: number } }>();
  const { files: onTheirWay, problem } = useImports();
  const marquee = useMarquee((ids) => ids.length > 0 && choose(ids));
  const { ref, range } = useInSight(columnWidth, "x");
  const { isOver, zone } = useDrop({
    accepts: ["files"],
    async onDrop({ files }, { currentTarget: bin }) {
      await importDroppedFilesToBin(files);
      if (useImportedMediaStore.getState().videos.length > videos.length) await showImports(bin);
    },
  });
  /** Without those that have left the film. */
  const chosen = selection.ids.size > 0 ? inOrder.filter(({ id }) => selection.ids.has(id)) : [];
  const choose = (ids: string[]) => setSelection(({ anchor }) => ({ ids: new Set(ids), anchor }));

  function press(take: TakeRecord, event: MouseEvent): void {
    if (isRightClickOfMac(event)) return;
    useMediaBinStore.getState().setSelectedSourceClip(take.id);
    const how = { isAdding: addsToChoice(event), isReaching: event.shiftKey };
    const order = inOrder.map(({ id }) => id);
    setSelection((before) => pressed(before, take.id, how, order));
  }

  function drag(take: TakeRecord, event: DragEvent): void {
    const clips = (chosen.includes(take) ? chosen : [take]).map(draggedTake);
    startDrag(event, { clips }, { shown: clips.length > 1 ? [`${clips.length} takes`] : undefined });
  }

  function pressBeside(press: PointerEvent<HTMLElement>): void {
    const pressedOn = press.target as Element;
    if (press.button !== 0 || isRightClickOfMac(press) || pressedOn.closest("[data-take]")) return;
    choose([]);
    if (!pressedOn.closest("button, [draggable=true]")) marquee.begin(press);
  }

  const count = groups.length + (videos.length > 0 ? 1 : 0);
  return (
    <section {...zone} className={styles.bin} aria-label="Clip Bin" onPointerDown={pressBeside}>
      <header>
        Clip Bin
        {chosen.length > 1 ? (
          <small className={styles.hint} data-on="">{`${chosen.length} selected`}</small>
        ) : (
          <small className={styles.hint}>
            {onTheirWay.length > 0 ? "Importing..." : "drop media to import"}
          </small>
        )}
      </header>
      {count === 0 ? (
        <EmptyState title="No clips yet" text="Film scenes in Director mode or drop media here" />
      ) : (
        <div
          ref={ref}
          className={styles.columns}
          data-scrolls="x"
          onFocus={({ target }) => {
            // The browser leaves alone what is already seen in part.
            if (!target.matches(":focus-visible")) return;
            target.scrollIntoView({ block: "nearest", inline: "nearest" });
          }}
        >
          <div style={{ width: count * columnWidth }}>
            {groups.slice(...range).map(([number, takes], order) => (
              <Column
                key={number}
                place={range[0] + order}
                header={
                  <button
                    type="button"
                    aria-expanded={!folded.has(number)}
                    data-tip={
                      shownHeading(scenes.find((scene) => scene.number === number)?.heading) ||
                      `Scene ${number}`
                    }
                    onClick={() => setFolded(folded.symmetricDifference(new Set([number])))}
                  >
                    <Icon name="triangle" size={8} full />
                    <b>
                      {sceneName(scenes, number, takes[0]?.metadata.sceneHeading).replace("Scene ", "Sc.")}
                    </b>
                    <span>{takes.length}</span>
                    <Rating rating={bestRating(takes)} size={9} />
                  </button>
                }
                items={folded.has(number) ? [] : takes}
                card={(take) => (
                  <ClipBinTakeCard
                    take={take}
                    isMultiSelected={selection.ids.has(take.id)}
                    onClick={(event) => press(take, event)}
                    onDragStart={(event) => drag(take, event)}
                    onContextMenu={(event) => {
                      event.preventDefault();
                      setMenu({ take, at: { x: event.clientX, y: event.clientY } });
                    }}
                  />
                )}
              />
            ))}
            {videos.length > 0 && range[1] >= groups.length && (
              <Column
                place={groups.length}
                header={
                  <h3>
                    <Icon name="download" size={12} />
                    <b>Imports</b>
                    <span>{videos.length}</span>
                  </h3>
                }
                items={videos}
                card={(video) => <ImportedVideoCard video={video} />}
              />
            )}
          </div>
        </div>
      )}
      {problem && <ErrorBox message={problem} onDismiss={forgetImportProblem} />}
      {audios.length > 0 && (
        <footer>
          {audios.map((audio) => (
            <ImportedSound key={audio.id} audio={audio} />
          ))}
        </footer>
      )}
      {isOver && <div className={styles.drop}>Drop to import</div>}
      {marquee.frame}
      {menu && (
        <Menu
          label={takeName(menu.take)}
          at={menu.at}
          lines={[
            {
              ...{ label: "Delete Take…", icon: "trash", tone: "danger" },
              onChoose: () => void deleteTake(menu.take),
            },
          ]}
          onClose={() => setMenu(undefined)}
        />
      )}
    </section>
  );
}

/** They stand behind the last scene, the newest below the others. Who drops a file wants to see where it went. */
async function showImports(bin: HTMLElement): Promise<void> {
  const nextFrame = () => new Promise(requestAnimationFrame);
  await nextFrame();
  const columns = bin.querySelector("[data-scrolls=x]")!;
  columns.scrollTo({ left: columns.scrollWidth });
  // Their column is drawn once it has come into sight.
  for (const _ of ["scrolled", "drawn"]) await nextFrame();
  const cards = [...columns.querySelectorAll("[data-scrolls=y]")].at(-1);
  cards?.scrollTo({ top: cards.scrollHeight });
}

type Group = [sceneNumber: number, takes: TakeRecord[]];

function groupsOf(takes: readonly TakeRecord[], inOrder: (one: number, other: number) => number): Group[] {
  return [...Map.groupBy(takes, ({ sceneNumber }) => sceneNumber)]
    .sort(([one], [other]) => inOrder(one, other))
    .map(([number, takes]) => [number, takes.toSorted((one, other) => one.takeNumber - other.takeNumber)]);
}

function bestRating(takes: readonly TakeRecord[]): TakeRating {
  const ratings = new Set(takes.map(({ metadata }) => metadata.rating));
  return (["green", "yellow", "red"] as const).find((rating) => ratings.has(rating)) ?? "unrated";
}

function draggedTake(take: TakeRecord): DraggedClip {
  const { id, sceneNumber, metadata } = take;
  return { type: "take", id, name: takeName(take), duration: metadata.duration || 5, sceneNumber };
}

import { type ReactNode, useState } from "react";
import { playableFile, type TakeRecord } from "../../../common/takes.ts";
import { counted } from "../../../common/words.ts";
import { confirmWithUser } from "../../kit/ask.tsx";
import { Button, IconButton } from "../../kit/button.tsx";
import { Icon } from "../../kit/icon.tsx";
import { Menu } from "../../kit/menu.tsx";
import { PanelHeading } from "../../kit/panel.tsx";
import { useRestLater } from "../../kit/rest-later.ts";
import { MediaRow } from "../../media/media-row.tsx";
import { fxVersionsOf, removeTakes, selectTake } from "./change-takes.ts";
import styles from "./takes.module.css";

/** The takes of a view, the newest first. `takes` has them in their order. */
export function TakeList({ takes, shown }: { takes: readonly TakeRecord[]; shown?: TakeRecord }) {
  /** The row in which something is asked before its take goes. */
  const [asked, setAsked] = useState<{ id: string; about: "take" | "versions" }>();
  const [menu, setMenu] = useState<{ take: TakeRecord; x: number; y: number }>();

  const rows = useRestLater(takes.toReversed());

  function remove(gone: readonly TakeRecord[]): void {
    setAsked(undefined);
    removeTakes(gone);
  }
  const askAbout = (take: TakeRecord) =>
    setAsked({ id: take.id, about: fxVersionsOf(take, takes).length > 0 ? "versions" : "take" });

  return (
    <section className={styles.takes} aria-label="Takes">
      <PanelHeading
        title={
          <>
            <Icon name="film" size={14} /> Takes
          </>
        }
      >
        <span className={styles.count}>{counted(takes.length, "take")}</span>
      </PanelHeading>
      <ol>
        {rows.map((take) => (
          <li key={take.id}>
            <MediaRow
              title={<TakeName take={take} takes={takes} />}
              lines={[
                take.metadata.notesBeforeTake && <i>“{take.metadata.notesBeforeTake}”</i>,
                timeOf(take),
              ]}
              rating={take.metadata.rating}
              video={playableFile(take)}
              duration={take.metadata.duration}
              isCurrent={take === shown}
              onPress={() => selectTake(take.id)}
              quietTools
              tools={
                asked?.id !== take.id && (
                  <IconButton
                    icon="close"
                    size="small"
                    label="Delete take"
                    onClick={() => setAsked({ id: take.id, about: "take" })}
                  />
                )
              }
              onContextMenu={(event) => {
                event.preventDefault();
                setAsked(undefined);
                setMenu({ take, x: event.clientX, y: event.clientY });
              }}
            />
            {asked?.id === take.id &&
              (asked.about === "take" ? (
                <Question text="Delete this take? This can't be undone.">
                  <Button
                    size="small"
                    tone="danger"
                    autoFocus
                    onClick={() =>
                      fxVersionsOf(take, takes).length > 0
                        ? setAsked({ id: take.id, about: "versions" })
                        : remove([take])
                    }
                  >
                    Confirm
                  </Button>
                  <Button size="small" tone="quiet" onClick={() => setAsked(undefined)}>
                    Cancel
                  </Button>
                </Question>
              ) : (
                <Question
                  text={`Take ${take.takeNumber} has ${counted(fxVersionsOf(take, takes).length, "effects-applied version")}. Delete all?`}
                >
                  <Button
                    size="small"
                    tone="danger"
                    onClick={() => remove([take, ...fxVersionsOf(take, takes)])}
                  >
                    Delete All
                  </Button>
                  <Button size="small" onClick={() => remove([take])}>
                    Original Only
                  </Button>
                  <IconButton icon="close" size="small" label="Cancel" onClick={() => setAsked(undefined)} />
                </Question>
              ))}
          </li>
        ))}
      </ol>
      {menu && (
        <Menu
          label="Take"
          at={menu}
          onClose={() => setMenu(undefined)}
          lines={[
            { label: "Delete this take", onChoose: () => askAbout(menu.take) },
            {
              label: "Delete all takes except this one",
              disabled: takes.length < 2,
              onChoose: async () => {
                const question = "Delete all other takes? This can't be undone.";
                if (!(await confirmWithUser(question, "Confirm"))) return;
                remove(takes.filter(({ id }) => id !== menu.take.id));
                selectTake(menu.take.id);
              },
            },
            {
              label: "Delete all takes for this scene",
              onChoose: async () => {
                const question = `Delete all ${takes.length} takes for this scene? This can't be undone.`;
                if (await confirmWithUser(question, "Confirm")) remove(takes);
              },
            },
          ]}
        />
      )}
    </section>
  );
}

function Question({ text, children }: { text: string; children: ReactNode }) {
  return (
    <div className={styles.question} role="alert">
      <p>{text}</p>
      {children}
    </div>
  );
}

const effects: Record<string, string> = {
  "face-swap": "🎭",
  upscale: "🔍",
  stabilize: "📐",
  "color-grade": "🎨",
};

function TakeName({ take, takes }: { take: TakeRecord; takes: readonly TakeRecord[] }) {
  const { sourceTakeId, filePath } = take.metadata;
  return (
    <>
      Take {take.takeNumber}
      {sourceTakeId && <Effect take={take} takes={takes} />}
      {filePath && !playableFile(take) && <small className={styles.effect}> mock</small>}
    </>
  );
}

/** "· FX 1 🎭". Versions are counted within their source, which may be gone. */
function Effect({ take, takes }: { take: TakeRecord; takes: readonly TakeRecord[] }) {
  const { sourceTakeId, fxBadge = "" } = take.metadata;
  const source = takes.find(({ id }) => id === sourceTakeId);
  const versions = takes.filter(({ metadata }) => metadata.sourceTakeId === sourceTakeId);
  const effect = fxBadge === "face-swap" ? "Face swap" : "Effect";
  return (
    <span className={styles.effect}>
      {` · FX ${versions.indexOf(take) + 1} `}
      <span data-tip={`${effect} applied — original Take ${source?.takeNumber ?? "?"} preserved`}>
        {effects[fxBadge] ?? "✦"}
      </span>
    </span>
  );
}

/** To make one for each row would take longer than to draw them. */
const clock = new Intl.DateTimeFormat([], { hour: "2-digit", minute: "2-digit" });

function timeOf({ createdAt }: TakeRecord): string {
  const time = new Date(createdAt);
  return Number.isNaN(time.getTime()) ? "" : clock.format(time);
}

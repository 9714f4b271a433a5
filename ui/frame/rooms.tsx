import { useEffect, useLayoutEffect, useRef } from "react";
import { CastingPanel, CastMode, CastStatusBar, RolesPanel } from "../cast/room.tsx";
import { ComposeActionBar, ComposePanel, ComposeRightPanel } from "../compose/room.tsx";
import { CreateTab } from "../create/room.tsx";
import { DirectTab, SceneStripsPanel, ScenesSidePanel } from "../direct/room.tsx";
import { ClipBin, EffectsPanel, ProgramMonitor, SourceViewer, Timeline } from "../edit/room.tsx";
import { FeedbackTab } from "../feedback/feedback-tab.tsx";
import { type AppMode, useProjectStore } from "../stores/project.ts";
import { WritePanel } from "../write/panel/write-panel.tsx";
import { DirectorStylesPanel } from "./director-styles-panel.tsx";
import { FailureBoundary } from "./failure-boundary.tsx";
import { ranges } from "./layout-sizes.ts";
import styles from "./rooms.module.css";
import { ScriptEditorPane } from "./script-editor-pane.tsx";
import { SizedPanel } from "./sized-panel.tsx";

const rooms: Partial<Record<AppMode, () => React.ReactNode>> = {
  render: CreateRoom,
  cast: CastRoom,
  compose: ComposeRoom,
  edit: EditRoom,
  feedback: FeedbackRoom,
};

/** The room of the chosen tab. An unknown one shows Direct. */
export function Rooms() {
  const mode = useProjectStore((state) => state.appMode);
  const film = useProjectStore((state) => state.currentProject?.id);
  const Room = rooms[mode];
  // biome-ignore lint/correctness/useExhaustiveDependencies: for each room anew.
  useLayoutEffect(() => {
    // What was selected is gone, and the browser would look through the whole script for the nearest place, in each frame.
    if (document.activeElement === document.body) getSelection()?.removeAllRanges();
  }, [mode]);
  return (
    <main className={styles.row}>
      <WriteRoom isShown={mode === "write"} />
      {Room && (
        <div className={styles.column}>
          {/* What plays, is selected or went wrong in a room belongs to one film. */}
          <FailureBoundary key={`${mode} ${film}`}>
            <Room />
          </FailureBoundary>
        </div>
      )}
      <DirectRoom isShown={mode !== "write" && !Room} />
    </main>
  );
}

function WriteRoom({ isShown }: { isShown: boolean }) {
  const page = useRef<HTMLDivElement>(null);
  useEffect(
    () =>
      useProjectStore.subscribe(({ appMode }, { appMode: before }) => {
        if (before === "write" && appMode !== "write") leavePage(page.current!);
      }),
    [],
  );
  const isLeftPanelOpen = useProjectStore((state) => state.isLeftPanelOpen);
  const isRightPanelOpen = useProjectStore((state) => state.isRightPanelOpen);
  return (
    <>
      {isShown && isLeftPanelOpen && (
        <SizedPanel label="the left panel" side="left" size="leftPanelWidth" range={ranges.left}>
          <WritePanel />
        </SizedPanel>
      )}
      {/* The script of a feature takes a while to draw, so its page stays, and a look into another room costs nothing. */}
      <div ref={page} className={isShown ? styles.middle : styles.away} aria-hidden={!isShown || undefined}>
        <FailureBoundary>
          <ScriptEditorPane isShown={isShown} />
        </FailureBoundary>
      </div>
      {isShown && isRightPanelOpen && (
        <SizedPanel label="the scenes" side="right" size="rightPanelWidth" range={ranges.right}>
          <ScenesSidePanel />
        </SizedPanel>
      )}
    </>
  );
}

/** Before the next room is drawn, which would cost as much again if the page still had the focus, or another width. */
function leavePage(page: HTMLElement): void {
  page.style.width = `${page.offsetWidth}px`;
  // Whoever left by key would go on typing into a page that nobody sees.
  const { activeElement } = document;
  if (page.contains(activeElement)) (activeElement as HTMLElement).blur();
}

function DirectRoom({ isShown }: { isShown: boolean }) {
  return (
    <>
      {isShown && (
        <SizedPanel label="the look" side="left" size="leftPanelWidth" range={ranges.left}>
          <DirectorStylesPanel />
        </SizedPanel>
      )}
      {/* It records what is rendered in whatever room the film-maker waits, so there is always exactly this one. */}
      <div className={styles.middle} hidden={!isShown}>
        <FailureBoundary>
          <DirectTab isShown={isShown} />
        </FailureBoundary>
      </div>
      {isShown && (
        <SizedPanel label="the scenes" side="right" size="rightPanelWidth" range={ranges.right}>
          <SceneStripsPanel />
        </SizedPanel>
      )}
    </>
  );
}

function CreateRoom() {
  return <CreateTab sceneStrips={<SceneStripsPanel />} />;
}

function CastRoom() {
  return (
    <>
      <div className={styles.row}>
        <SizedPanel label="the roles" side="left" size="rolesWidth" range={ranges.roles}>
          <RolesPanel />
        </SizedPanel>
        <div className={styles.middle}>
          <CastMode />
        </div>
        <SizedPanel label="the actors" side="right" size="actorsWidth" range={ranges.actors}>
          <CastingPanel />
        </SizedPanel>
      </div>
      <CastStatusBar />
    </>
  );
}

function ComposeRoom() {
  return (
    <>
      <div className={styles.row}>
        <SizedPanel label="the music" side="left" size="composeLeftWidth" range={ranges.composeLeft}>
          <ComposePanel />
        </SizedPanel>
        <div className={styles.column}>
          <div className={styles.monitors}>
            <ViewerSwitch viewerType="program" />
          </div>
          <ComposeActionBar />
        </div>
        <SizedPanel label="the takes" side="right" size="rightPanelWidth" range={ranges.composeRight}>
          <ComposeRightPanel />
        </SizedPanel>
      </div>
      <SizedPanel label="the timeline" side="bottom" size="composeTimelineHeight" range={ranges.bottom}>
        <Timeline />
      </SizedPanel>
    </>
  );
}

function EditRoom() {
  return (
    <>
      <div className={styles.monitors} data-cutting="">
        <div className={styles.effects}>
          <EffectsPanel />
        </div>
        <ViewerSwitch viewerType="source" />
        <ViewerSwitch viewerType="program" />
      </div>
      <SizedPanel label="the timeline" side="bottom" size="editTimelineHeight" range={ranges.bottom}>
        <div className={styles.bottomRow}>
          <SizedPanel label="the clips" side="left" size="binWidth" range={ranges.bin}>
            <ClipBin />
          </SizedPanel>
          <div className={styles.middle}>
            <Timeline />
          </div>
        </div>
      </SizedPanel>
    </>
  );
}

function FeedbackRoom() {
  return (
    <div className={styles.middle}>
      <FailureBoundary title="Feedback panel failed to load">
        <FeedbackTab />
      </FailureBoundary>
    </div>
  );
}

function ViewerSwitch({ viewerType }: { viewerType: "source" | "program" }) {
  return viewerType === "source" ? <SourceViewer /> : <ProgramMonitor />;
}

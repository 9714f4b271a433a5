import { type ReactNode, useCallback, useState } from "react";
import { CentreViewer, type ViewedPictures } from "./lookbook/centre-viewer.tsx";
import { LookbookItemOverlay } from "./lookbook/item-overlay.tsx";
import { itemKey, type LookbookElement } from "./lookbook/lookbook.ts";
import { LookbookMirror } from "./lookbook/lookbook-mirror.tsx";
import { LookbookPanel } from "./lookbook/lookbook-panel.tsx";
import { useWorldBuilder } from "./open-world-builder.ts";
import { CreatePanel } from "./panel/create-panel.tsx";
import styles from "./room.module.css";
import { WorldBuilderDialog } from "./worlds/world-builder-dialog.tsx";

/** Pictures are painted in the middle and kept in the lookbook beside it. */
export function CreateTab({ sceneStrips }: { sceneStrips: ReactNode }) {
  return (
    <div className={styles.room}>
      <Workbench />
      <aside className={styles.strips}>{sceneStrips}</aside>
    </div>
  );
}

function Workbench() {
  const [activeSection, setActiveSection] = useState<string | null>(null);
  const [expandedElement, setExpandedElement] = useState<LookbookElement | null>(null);
  const [viewed, setViewed] = useState<ViewedPictures | null>(null);
  const [isMirrorOpen, setMirrorOpen] = useState(false);
  const worldBuilder = useWorldBuilder();

  /** Always the same function: with another one, every card of the lookbook would be drawn again. */
  const expand = useCallback((element: LookbookElement | null) => {
    setExpandedElement(element);
    // It showed a picture of the item that was opened before.
    setViewed(null);
  }, []);

  return (
    <>
      <aside className={styles.lookbook}>
        <LookbookPanel
          activeSection={activeSection}
          onSelectSection={setActiveSection}
          expandedElement={expandedElement}
          onExpandElement={expand}
          isMirrorOpen={isMirrorOpen}
          onMirror={setMirrorOpen}
        />
      </aside>
      <div className={styles.centre}>
        <CreatePanel activeSection={activeSection} />
        {expandedElement && (
          <>
            <LookbookItemOverlay
              key={itemKey(expandedElement.sectionId, expandedElement.name)}
              element={expandedElement}
              onClose={() => expand(null)}
              onImageLightbox={(paths, index) => setViewed({ paths, index })}
            />
            <CentreViewer element={expandedElement} viewed={viewed} onView={setViewed} />
          </>
        )}
        {isMirrorOpen && <LookbookMirror onClose={() => setMirrorOpen(false)} />}
      </div>
      {worldBuilder.isOpen && <WorldBuilderDialog onClose={worldBuilder.close} />}
    </>
  );
}

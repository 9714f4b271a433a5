/*
 * Lists the lookbook as entries that fold, first those of the fixed layout and then the sections
 * the user made, with the strips of renders and captures below. Mounting it opens the lookbook for
 * the current film; another project path, or leaving the panel, first runs the closing function
 * that `openLookbook` gave back, which blanks the store. What is unfolded lives in that store,
 * whereas the active section, the opened item and the Mirror belong to the parent and are changed
 * through callbacks. Each entry takes dropped pictures on its head and hands its sections to
 * `SectionItems`.
 */
import { useEffect, useState } from "react";
import { Button, IconButton } from "../../kit/button.tsx";
import { useDrop } from "../../kit/drop-zone.tsx";
import { Icon } from "../../kit/icon.tsx";
import { Section } from "../../kit/section.tsx";
import { Signs } from "../../kit/signs.tsx";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { CapturesStrip, RendersStrip } from "./bin-strips.tsx";
import { createOwnSection, dropImageOnLookbookSection, newSection } from "./change-lookbook.ts";
import { HeadCount } from "./head-count.tsx";
import { type LookbookEntry, lookbookLayout } from "./layout.ts";
import { expandLookbookEntry, type LookbookElement, openLookbook, useLookbook } from "./lookbook.ts";
import styles from "./lookbook-panel.module.css";
import { NameBox } from "./name-box.tsx";
import { Problem } from "./problem.tsx";
import { SceneBins } from "./scene-bins.tsx";
import { type NewItem, SectionItems } from "./section-items.tsx";

export interface LookbookPanelProps {
  /** The section that the workbench saves into, and whose pictures it offers. */
  activeSection: string | null;
  /**
   * Gets null when the active section's entry is folded by the user, so that no section is
   * selected any more.
   */
  onSelectSection: (sectionId: string | null) => void;
  /**
   * Compared by section id before its name is used, since items of two sections may bear the same
   * name.
   */
  expandedElement: LookbookElement | null;
  onExpandElement: (element: LookbookElement | null) => void;
  /**
   * Held by the parent: the button only asks for the opposite of this value.
   */
  isMirrorOpen: boolean;
  onMirror: (isOpen: boolean) => void;
}

/** The film's reference pictures by place, person and mood. */
export function LookbookPanel({ isMirrorOpen, onMirror, ...rest }: LookbookPanelProps) {
  const ownSections = useLookbook((state) => state.ownSections);
  // Held above the entries, so there is at most one in the whole panel: pressing the plus of
  // another entry replaces it.
  const [newItem, setNewItem] = useState<NewItem | null>(null);
  // Saved under another name, the film has its pictures elsewhere.
  const folder = useProjectStore((state) => state.currentProject?.path);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the lookbook lies in the film's folder.
  useEffect(openLookbook, [folder]);

  return (
    <section className={styles.panel} aria-label="Lookbook">
      <button
        type="button"
        className={styles.world}
        aria-disabled="true"
        data-tip="World Builder is under construction — temporarily disabled"
      >
        <span>
          <Signs>🚧</Signs>
        </span>
        <b>WORLD BUILDER</b>
        <span>Under Construction</span>
      </button>
      <header className={styles.head}>
        <h2>Lookbook</h2>
        <Button
          tone="quiet"
          size="small"
          icon={isMirrorOpen ? "arrow-left" : "arrow-right"}
          aria-pressed={isMirrorOpen}
          onClick={() => onMirror(!isMirrorOpen)}
        >
          {isMirrorOpen ? "Close Mirror" : "Pull to Middle"}
        </Button>
        <small>drag reference images in from center, or back out</small>
      </header>
      <div className={styles.entries}>
        {[...lookbookLayout, ...ownSections].map((entry) => (
          <Entry key={entry.key} entry={entry} newItem={newItem} onNewItem={setNewItem} {...rest} />
        ))}
        <CreateSection />
        <RendersStrip />
        <CapturesStrip />
      </div>
    </section>
  );
}

/**
 * What an entry needs from the panel. `onExpandElement` and `onNewItem` aren't used for drawing
 * the entry itself but travel on to `SectionItems` in `rest`.
 */
interface EntryProps
  extends Pick<
    LookbookPanelProps,
    "activeSection" | "onSelectSection" | "expandedElement" | "onExpandElement"
  > {
  entry: LookbookEntry;
  newItem: NewItem | null;
  onNewItem: (newItem: NewItem | null) => void;
}

function Entry({ entry, activeSection, onSelectSection, expandedElement, newItem, ...rest }: EntryProps) {
  const { key, label, icon, sections } = entry;
  const isOpen = useLookbook((state) => state.expanded.has(key));
  const count = useCount(entry);
  // Undefined for the scenes, which have no sections: they take no drops, show no plus and never
  // select anything. For "Characters & Actors" it is `characters`.
  const first = sections[0]?.id;
  const { isOver, zone } = useDrop({
    accepts: ["picture"],
    disabled: !first,
    // Passes the whole entry, not just `first`, and doesn't wait for the result.
    onDrop: ({ picture }) => void dropImageOnLookbookSection(entry, picture),
  });

  // Folding clears the selection only if it was this entry's first section. With Locations active,
  // closing Props leaves Locations selected.
  function fold(isOpen: boolean): void {
    expandLookbookEntry(key, isOpen);
    // Only the user's own press selects a section: the workbench saves into it from then on.
    if (first && isOpen) onSelectSection(first);
    else if (first && first === activeSection) onSelectSection(null);
  }
  // Unfolds through the store and not through `fold`, because adding an item must not change the
  // section that the workbench saves into.
  function add(): void {
    if (!first) return;
    // The item is meant for the first section, even where the entry has two. There the label names
    // both kinds; in an entry with one section, such as Props, it is the entry's own label.
    rest.onNewItem({ sectionId: first, label: sections.length > 1 ? "Actor / Character" : label });
    expandLookbookEntry(key);
  }

  return (
    <Section
      title={label}
      icon={icon}
      isOpen={isOpen}
      onToggle={fold}
      zone={zone}
      tools={
        <>
          {isOver ? (
            <small className={styles.drop}>drop to add</small>
          ) : (
            first && (
              <IconButton
                className={styles.add}
                icon="plus"
                size="small"
                label={`Add to ${label}`}
                onClick={add}
              />
            )
          )}
          <HeadCount count={count} />
        </>
      }
    >
      {sections.length === 0 && <SceneBins />}
      {sections.map((section) => (
        <div key={section.id}>
          {sections.length > 1 && <small className={styles.part}>{section.label}</small>}
          <SectionItems
            {...rest}
            section={section}
            newItem={newItem}
            opened={expandedElement?.sectionId === section.id ? expandedElement.name : undefined}
          />
        </div>
      ))}
    </Section>
  );
}

/**
 * Counts items, not pictures: 3 characters and 2 actors give 5. A section that wasn't read yet
 * counts as 0, and the entry without sections shows the number of scenes instead.
 */
function useCount({ sections }: LookbookEntry): number {
  // Both stores are asked in each entry, though only one number is used: hooks must run in the
  // same order at every draw, so neither call may depend on the sections.
  const scenes = useProductionStore((state) => state.scenes.length);
  const items = useLookbook((state) =>
    sections.reduce((count, { id }) => count + (state.items[id]?.length ?? 0), 0),
  );
  return sections.length > 0 ? items : scenes;
}

/**
 * Swaps the button for a box to type a name in. The `Problem` stands outside that choice, so it
 * keeps its place whether the box is open or closed.
 */
function CreateSection() {
  const [isOpen, setOpen] = useState(false);
  return (
    <div className={styles.create}>
      {isOpen ? (
        <NameBox
          title="Name your section"
          placeholder="e.g. Wardrobe, Vehicles…"
          onCreate={createOwnSection}
          onClose={() => setOpen(false)}
        />
      ) : (
        <button type="button" onClick={() => setOpen(true)}>
          <Icon name="plus" />
          Create Section
        </button>
      )}
      <Problem at={newSection} />
    </div>
  );
}

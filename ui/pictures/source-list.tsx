import { shownNumber } from "../../common/screenplay/scene-numbers.ts";
import { Icon, type IconName } from "../kit/icon.tsx";
import { useProductionStore } from "../stores/production.ts";
import styles from "./choose-image.module.css";
import { assetLibrarySections, type PictureList, type PictureView } from "./sources.ts";

export interface SourceListProps {
  view: PictureView;
  onOpen: (view: PictureView) => void;
  /** Nothing while a list isn't there yet. */
  countOf: (list: PictureList) => number | undefined;
}

/** Where pictures can come from. */
export function SourceList({ view, onOpen, countOf }: SourceListProps) {
  const scenes = useProductionStore((state) => state.scenes);
  const source = (to: PictureView, icon: IconName | null, label: string, count?: number) => (
    <Source
      key={label}
      icon={icon}
      label={label}
      count={count}
      isCurrent={view === to}
      onOpen={() => onOpen(to)}
    />
  );
  return (
    <nav className={styles.sources} aria-label="Sources">
      <h2>Choose Image</h2>
      {source("upload", "upload", "Upload / Drop")}
      {source("captures", "camera", "Screen Captures", countOf("captures"))}
      {source("renders", "sparkle", "Renders", countOf("renders"))}
      <PickerSectionLabel>Library</PickerSectionLabel>
      {assetLibrarySections.map(({ folderKey, icon, label }) =>
        source(folderKey, icon, label, countOf(folderKey)),
      )}
      {scenes.length > 0 && <PickerSectionLabel>Scenes</PickerSectionLabel>}
      {scenes.map(({ number, location }) =>
        source(number, null, `#${shownNumber(scenes, number)} ${location}`),
      )}
    </nav>
  );
}

function Source({
  icon,
  label,
  count,
  isCurrent,
  onOpen,
}: {
  icon: IconName | null;
  label: string;
  count?: number;
  isCurrent: boolean;
  onOpen: () => void;
}) {
  const isCounted = count !== undefined && (count > 0 || !isCurrent);
  return (
    <button type="button" className={styles.source} aria-current={isCurrent || undefined} onClick={onOpen}>
      {icon && <Icon name={icon} size={14} />}
      <span>{label}</span>
      {isCounted && <small data-none={count === 0 ? "" : undefined}>{count}</small>}
    </button>
  );
}

function PickerSectionLabel({ children }: { children: string }) {
  return <h3>{children}</h3>;
}

import { useState } from "react";
import { inScriptOrder } from "../../common/screenplay/scene-numbers.ts";
import { counted, sentences } from "../../common/words.ts";
import { deleteCleanupItems } from "../film/delete-items.ts";
import { wordsAboutCut } from "../film/in-your-cut.ts";
import { confirmWithUser } from "../kit/ask.tsx";
import { Button, IconButton } from "../kit/button.tsx";
import { Icon } from "../kit/icon.tsx";
import { ModalBody } from "../kit/modal.tsx";
import { EmptyState, ErrorBox } from "../kit/panel.tsx";
import { useRestLater } from "../kit/rest-later.ts";
import { useProductionStore } from "../stores/production.ts";
import type { CleanUpCategory } from "./categories.ts";
import styles from "./clean-up.module.css";
import type { CleanUpItem } from "./item.ts";
import { CleanupSceneGroup } from "./scene-group.tsx";

export function CleanupCategoryView({
  category,
  items,
  onBack,
}: {
  category: CleanUpCategory;
  items: CleanUpItem[];
  onBack: () => void;
}) {
  const [selected, setSelected] = useState<ReadonlySet<string>>(new Set());
  const [isDeleting, setDeleting] = useState(false);
  const [reasons, setReasons] = useState<string[]>([]);
  const chosen = items.filter(({ id }) => selected.has(id));

  function select(ids: string[], isSelected: boolean): void {
    setSelected((before) =>
      isSelected ? new Set([...before, ...ids]) : new Set([...before].filter((id) => !ids.includes(id))),
    );
  }

  async function remove(items: CleanUpItem[]): Promise<void> {
    const great = items.filter(({ isGreat }) => isGreat).length;
    const which = great === items.length ? " that you rated great" : `, ${great} of them rated great`;
    const cut = wordsAboutCut(items.map(({ id }) => id));
    const what = `Delete ${counted(items.length, "take")}${great ? which : ""}?`;
    const question = sentences(what, cut, "This cannot be undone.");
    if ((great || cut) && !(await confirmWithUser(question, "Delete"))) return;
    setDeleting(true);
    setReasons(await deleteCleanupItems(items));
    select(
      items.map(({ id }) => id),
      false,
    );
    setDeleting(false);
  }

  const inOrder = inScriptOrder(useProductionStore((state) => state.scenes));
  const scenes = useRestLater(
    [...Map.groupBy(items, ({ sceneNumber }) => sceneNumber)].sort(([one], [other]) => inOrder(one, other)),
    4,
  );
  return (
    <>
      <header className={styles.bar}>
        <IconButton icon="arrow-left" label="Back" onClick={onBack} />
        <Icon name={category.icon} />
        <h3>{category.title}</h3>
        {chosen.length > 0 && (
          <Button tone="danger" icon="trash" waiting={isDeleting} onClick={() => remove(chosen)}>
            {`Delete ${chosen.length} selected`}
          </Button>
        )}
      </header>
      <ModalBody>
        {reasons.length > 0 && (
          <ErrorBox
            message={`${counted(reasons.length, "file")} could not be deleted: ${reasons[0]}`}
            onDismiss={() => setReasons([])}
          />
        )}
        {items.length === 0 && <EmptyState icon={category.icon} text={category.whenEmpty} />}
        {scenes.map(([sceneNumber, items]) => (
          <CleanupSceneGroup
            key={sceneNumber}
            sceneNumber={sceneNumber}
            items={items}
            holds={category.holds}
            selected={selected}
            isDeleting={isDeleting}
            onSelect={select}
            onDelete={(item) => remove([item])}
          />
        ))}
      </ModalBody>
    </>
  );
}

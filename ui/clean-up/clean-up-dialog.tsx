import { useMemo, useState } from "react";
import { Icon } from "../kit/icon.tsx";
import { Modal, ModalBody, ModalHeader } from "../kit/modal.tsx";
import { useCastStore } from "../stores/cast.ts";
import { useProductionStore } from "../stores/production.ts";
import { useProjectStore } from "../stores/project.ts";
import { useTakesStore } from "../stores/takes.ts";
import { type CleanUpCategory, categories } from "./categories.ts";
import { CleanupCategoryView } from "./category-view.tsx";
import styles from "./clean-up.module.css";
import type { FilmMedia } from "./item.ts";

/** Deletes what the film has generated and no longer needs. Rendered while it is open. */
export function CleanUpProjectDialog({ onClose }: { onClose: () => void }) {
  const film = useFilmMedia();
  const [category, setCategory] = useState<CleanUpCategory>();
  return (
    <Modal label="Clean Up Project" width={760} height={620} onClose={onClose}>
      <ModalHeader title="Clean Up Project" onClose={onClose} />
      {category ? (
        <CleanupCategoryView
          category={category}
          items={category.itemsOf(film)}
          onBack={() => setCategory(undefined)}
        />
      ) : (
        <ModalBody>
          {categories.map((category) => (
            <CategoryButton
              key={category.id}
              category={category}
              count={category.itemsOf(film).length}
              onOpen={() => setCategory(category)}
            />
          ))}
        </ModalBody>
      )}
    </Modal>
  );
}

function CategoryButton({
  category,
  count,
  onOpen,
}: {
  category: CleanUpCategory;
  count: number;
  onOpen: () => void;
}) {
  return (
    <button type="button" className={styles.category} onClick={onOpen}>
      <Icon name={category.icon} size={20} />
      <span className={styles.words}>
        <b>{category.label}</b>
        <small>{category.description}</small>
      </span>
      <span className={styles.count} data-clean={count === 0 || undefined}>
        {count}
      </span>
      <Icon name="chevron-right" />
    </button>
  );
}

function useFilmMedia(): FilmMedia {
  const takes = useTakesStore((state) => state.takes);
  const auditions = useCastStore((state) => state.auditions);
  const actors = useCastStore((state) => state.actors);
  const characters = useProductionStore((state) => state.characters);
  const sceneContinuity = useProjectStore((state) => state.sceneContinuity);
  return useMemo(
    () => ({ takes, auditions, actors, characters, sceneContinuity }),
    [takes, auditions, actors, characters, sceneContinuity],
  );
}

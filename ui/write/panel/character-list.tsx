import { useRef, useState } from "react";
import { syncScriptCharacters } from "../../film/breakdown.ts";
import { IconButton } from "../../kit/button.tsx";
import { onPress } from "../../kit/on-press.ts";
import { EmptyState, PanelHeading } from "../../kit/panel.tsx";
import { RefreshButton } from "../../kit/refresh-button.tsx";
import { useProductionStore } from "../../stores/production.ts";
import { type CardPart, CharacterCard } from "./character-card.tsx";
import { CharacterSheet } from "./character-sheet.tsx";
import { addCharacterByHand } from "./new-character.ts";
import styles from "./write-panel.module.css";

/** Everybody in the film, and what the writer says about them. */
export function CharacterList() {
  const characters = useProductionStore((state) => state.characters);
  const [sheetOf, openSheet] = useState<string>();
  const [editing, edit] = useState<{ id: string; part: CardPart }>();
  const list = useRef<HTMLUListElement>(null);
  const shown = characters.find((character) => character.id === sheetOf);

  function add(): void {
    addCharacterByHand();
    requestAnimationFrame(() => list.current?.lastElementChild?.scrollIntoView({ block: "nearest" }));
  }

  return (
    <div className={styles.characters}>
      <PanelHeading title={`${characters.length} in the film`}>
        <span className={styles.buttons}>
          <RefreshButton label="Refresh from script" onRefresh={syncScriptCharacters} />
          <IconButton icon="plus" size="small" label="Add Character" {...onPress(add)} />
        </span>
      </PanelHeading>
      {characters.length === 0 && (
        <EmptyState
          icon="user"
          title="No characters yet"
          text="Add manually or they'll appear as you write"
        />
      )}
      <ul ref={list}>
        {characters.map((character) => (
          <CharacterCard
            key={character.id}
            character={character}
            editing={editing?.id === character.id ? editing.part : undefined}
            onEdit={(part) => edit({ id: character.id, part })}
            onDone={() => edit(undefined)}
            onOpen={() => openSheet(character.id)}
          />
        ))}
      </ul>
      {shown && <CharacterSheet character={shown} onClose={() => openSheet(undefined)} />}
    </div>
  );
}

import { memo, useDeferredValue, useEffect, useMemo, useState } from "react";
import { flushSync } from "react-dom";
import { knownOf } from "../../../common/cast/appearance.ts";
import { bridge } from "../../bridge.ts";
import { Button, IconButton } from "../../kit/button.tsx";
import { Choices } from "../../kit/choices.tsx";
import { startDrag } from "../../kit/drag.ts";
import { Icon } from "../../kit/icon.tsx";
import { EmptyState, PanelHeading } from "../../kit/panel.tsx";
import { Select } from "../../kit/select.tsx";
import { Spinner } from "../../kit/spinner.tsx";
import { TextField } from "../../kit/text-field.tsx";
import { MediaCard } from "../../media/media-row.tsx";
import { type Actor, useCastStore } from "../../stores/cast.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { creationsAt } from "../create/creation.ts";
import { endWithOtherWords } from "../create/unfinished-work.ts";
import { faceWithoutPicture } from "../face.tsx";
import styles from "./actors.module.css";
import { useBoard } from "./board.ts";
import { coverCenter, uncoverCenter, useCenterState } from "./cast-mode-memory.ts";
import { openCharacterActor } from "./character-actor.ts";
import { importActor } from "./import-actor.ts";
import panel from "./panel.module.css";
import { facts } from "./roles.ts";

/** The people of the script and the user's actors, to be dragged onto roles. */
export function ActorsTab() {
  const actors = useShownActors();
  const hasCharacters = useProductionStore((state) => state.characters.length > 0);
  const isSceneLoaded = useCenterState().type === "sceneLoaded";
  const isDragging = useBoard((state) => state.draggedActor?.from === "library");
  const look = useActiveLook();
  // The room opens with those in sight; hundreds more follow as soon as it stands.
  const drawn = useDeferredValue(actors, actors.slice(0, 16));
  const hint = isSceneLoaded && !isDragging && <span>Drag an actor to assign a role</span>;
  return (
    <>
      <Filters />
      <div className={panel.scroll}>
        <Characters />
        {hasCharacters && actors.length > 0 ? (
          <div className={styles.heading}>
            <PanelHeading title={`Actors (${actors.length})`}>{hint}</PanelHeading>
          </div>
        ) : (
          hint && <p className={panel.hint}>{hint}</p>
        )}
        {actors.length === 0 && !hasCharacters && <NobodyShown />}
        <ul className={styles.actors} aria-label="Actors">
          {drawn.map((actor) => (
            <li key={actor.id}>
              <CastActorCard actor={actor} activeStyleSlug={look} />
            </li>
          ))}
        </ul>
      </div>
    </>
  );
}

function NobodyShown() {
  const isAnybodyThere = useCastStore((state) => state.actors.length > 0);
  const text = isAnybodyThere ? undefined : "Create one, or import one from a file";
  return <EmptyState title="No actors match the filters" text={text} />;
}

/** The newest first: whoever was made or imported just now is in sight, and not below hundreds of others. */
function useShownActors(): Actor[] {
  const filtered = useCastStore((state) => state.getFilteredActors());
  const ethnicity = useBoard((state) => state.ethnicityFilter);
  return useMemo(
    () => filtered.filter((actor) => ethnicity === "all" || ethnicityOf(actor) === ethnicity).reverse(),
    [filtered, ethnicity],
  );
}

/** Empty where nothing is known. */
function ethnicityOf(actor: Actor): string {
  return knownOf(actor).ethnicity ?? "";
}

/** The look into which the film's faces are painted. */
function useActiveLook(): string | null {
  const film = useProjectStore((state) => state.currentProject?.path);
  const [look, setLook] = useState<string | null>(null);
  useEffect(() => {
    let isShown = true;
    const ask = bridge()?.productionLookGetActive({ projectPath: film ?? undefined });
    void ask?.then(
      (active) => isShown && setLook(active?.styleName ?? null),
      () => {},
    );
    return () => {
      isShown = false;
      setLook(null);
    };
  }, [film]);
  return look;
}

const sources = [
  { id: "all", label: "All" },
  { id: "my-actors", label: "My Actors" },
  { id: "preloaded", label: "Preloaded" },
] as const;

const genders = [
  { value: "all", label: "All gender" },
  { value: "male", label: "Male" },
  { value: "female", label: "Female" },
  { value: "non-binary", label: "Non-binary" },
];

const ages = [
  { value: "all", label: "All ages" },
  { value: "18-25", label: "18–25" },
  { value: "26-35", label: "26–35" },
  { value: "36-50", label: "36–50" },
  { value: "50+", label: "50+" },
] as const;

/** Whoever stands there finished makes way for the next one. */
export function createActor(): void {
  const finished = () => creationsAt("board").filter(({ screen }) => screen.getState().storedActorId);
  if (finished().length > 0) flushSync(uncoverCenter);
  // Whoever was finished while another room was open stands in no panel that could end them.
  finished().forEach(endWithOtherWords);
  coverCenter({ type: "createActor" });
}

function Filters() {
  const cast = useCastStore();
  const ethnicity = useBoard((state) => state.ethnicityFilter);
  // Actors of whom nothing is said can be looked for as well.
  const ethnicities = [...new Set(cast.actors.map(ethnicityOf))].sort();
  return (
    <div className={styles.filters}>
      <div className={styles.sources}>
        <Choices
          label="Whose actors"
          choices={sources}
          chosen={cast.sourceFilter}
          onChoose={cast.setSourceFilter}
        />
        <IconButton
          icon="star"
          className={styles.star}
          label="Favorites only"
          aria-pressed={cast.favoritesOnly}
          full={cast.favoritesOnly}
          onClick={() => cast.setFavoritesOnly(!cast.favoritesOnly)}
        />
      </div>
      <TextField
        aria-label="Search actors"
        placeholder="Search actors..."
        value={cast.searchQuery}
        onChange={cast.setSearchQuery}
      />
      <div className={styles.lists}>
        <Select
          aria-label="Gender"
          options={genders}
          value={cast.genderFilter}
          onChange={cast.setGenderFilter}
        />
        <Select aria-label="Age" options={ages} value={cast.ageFilter} onChange={cast.setAgeFilter} />
        <Select
          aria-label="Ethnicity"
          options={[
            { value: "all", label: "All ethnicities" },
            ...ethnicities.map((value) => ({ value, label: value || "—" })),
          ]}
          value={ethnicity}
          onChange={(ethnicityFilter) => useBoard.setState({ ethnicityFilter })}
        />
      </div>
      <div className={styles.ways}>
        <Button size="small" onClick={createActor}>
          + Create Actor
        </Button>
        <Button size="small" onClick={() => void importActor()}>
          Import Actor
        </Button>
      </div>
    </div>
  );
}

/** A press on one opens the actor who plays them, or begins one. */
function Characters() {
  const characters = useProductionStore((state) => state.characters);
  if (characters.length === 0) return null;
  return (
    <>
      <div className={styles.heading}>
        <PanelHeading title={`Characters (${characters.length})`} />
      </div>
      <ul className={styles.characters} aria-label="Characters">
        {characters.map((character) => (
          <li key={character.id}>
            <button type="button" className={styles.character} onClick={() => openCharacterActor(character)}>
              <Icon name={faceWithoutPicture(character.gender)} size={15} />
              <span>
                <b>{character.name}</b>
                <small>{facts(character.age, character.gender) || "No description yet"}</small>
              </span>
            </button>
          </li>
        ))}
      </ul>
    </>
  );
}

const CastActorCard = memo(function CastActorCard({
  actor,
  activeStyleSlug,
}: {
  actor: Actor;
  activeStyleSlug: string | null;
}) {
  const { id, name, gender, headshotPath, isFavorite, generatingStatus } = actor;
  const { age, ethnicity } = knownOf(actor);
  const isDragging = useBoard(
    ({ draggedActor }) => draggedActor?.from === "library" && draggedActor.id === id,
  );
  const caption = generatingStatus ? (
    <span className={styles.painting} role="status">
      <Spinner size={10} />
      {generatingStatus}
    </span>
  ) : (
    headshotPath && activeStyleSlug?.slice(0, 12).replaceAll("-", " ")
  );
  return (
    <MediaCard
      title={name}
      lines={[facts(age, gender, ethnicity)]}
      picture={headshotPath ?? undefined}
      icon={faceWithoutPicture(gender)}
      caption={caption}
      aspect={1.13}
      tip="Click to view profile · Drag to assign to a role"
      tools={
        <IconButton
          icon="star"
          className={styles.star}
          size="small"
          label={isFavorite ? "Remove from favorites" : "Add to favorites"}
          aria-pressed={isFavorite ?? false}
          full={isFavorite}
          onClick={() => useCastStore.getState().toggleFavorite(id)}
        />
      }
      onPress={() => useBoard.setState({ profileActorId: id })}
      data-dragged={isDragging ? "" : undefined}
      draggable
      onDragStart={(event) => {
        startDrag(event, { actor: { id } }, { shown: [name, facts(age, gender)].filter(Boolean) });
        useBoard.setState({ draggedActor: { id, from: "library" } });
      }}
      onDragEnd={() => useBoard.setState({ draggedActor: null })}
    />
  );
});

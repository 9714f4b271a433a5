/*
 * Lays out everything the new actor will consist of before it is saved: shots, card, editable
 * texts and a summary. The parts read the same person store, form and voice choice, so an edit in
 * one place shows in the others. Text edits go into the person store, from where the next shoot
 * takes them. The bible and the re-render button need an actor and stay away until the first
 * portrait has made one.
 */
import { useStore } from "zustand";
import { genderIn } from "../../../common/cast/appearance.ts";
import { counted } from "../../../common/words.ts";
import { Badge } from "../../kit/chip.tsx";
import { faceOf, Icon } from "../../kit/icon.tsx";
import { Picture } from "../../kit/picture.tsx";
import { Signs } from "../../kit/signs.tsx";
import { TextArea } from "../../kit/text-field.tsx";
import { useRecording } from "../../sound/recorder.ts";
import { useActorForm, useCreationPanel } from "../create/panel.ts";
import { AcceptedVoiceRow } from "../voice/accepted-voice.tsx";
import { photosOf } from "./person-state.ts";
import { timeOf } from "./recorder-panel.tsx";
import { RerenderButton } from "./rerender-button.tsx";
import { Shots } from "./shots.tsx";
import { useChosenVoice } from "./use-chosen-voice.ts";
import styles from "./wizard.module.css";

export function ReviewStep() {
  const { creation } = useCreationPanel();
  const person = useStore(creation.person);
  const { actor, bible, description } = person;
  // The form's text fills the description field while the person store holds none. Typing writes
  // to the person store and leaves the form alone.
  const { hollywoodDescription } = useActorForm();
  // No actor and an actor without images come to the same here: no gallery.
  const hasShots = Object.keys(actor?.images ?? {}).length > 0;
  return (
    <>
      {hasShots && <Shots title="Generated Images — click to select primary" />}
      <Card />
      <TextArea
        label="Your Hollywood Description"
        placeholder="Describe yourself in Hollywood terms..."
        value={description || hollywoodDescription}
        onChange={(description) => creation.person.setState({ description })}
      />
      {actor && (
        <>
          <TextArea
            label="AI Character Bible ✨ editable"
            rows={4}
            placeholder="AI synthesized description..."
            value={bible}
            onChange={(bible) => creation.person.setState({ bible })}
          />
          <RerenderButton label="Re-render with updated description" />
        </>
      )}
      <ActorPackage />
    </>
  );
}

function Card() {
  const { creation } = useCreationPanel();
  const { actor, primary, photos } = useStore(creation.person);
  const form = useActorForm();
  // A missing age turns into 0, which the filter drops along with the other empty parts, so the
  // line has no stray separators.
  const { name, age, gender, ethnicity, height, build, hairColor, eyeColor } = form;
  // The chosen shot goes first, then the first photo. With neither, an icon is drawn by gender,
  // the male one if the gender text yields none.
  const face = actor?.images?.[primary] ?? photos[0];
  return (
    <section className={styles.card}>
      <div className={styles.face}>
        {face ? (
          <Picture path={face} alt={name} />
        ) : (
          <Icon name={faceOf(genderIn(gender) ?? "male")} size={56} />
        )}
        {actor && (
          <small>
            <Signs>⭐</Signs> Real Person
          </small>
        )}
      </div>
      <div className={styles.about}>
        <h2>{name.trim() || "Untitled Actor"}</h2>
        <p className={styles.soft}>{[age || 0, gender, ethnicity].filter(Boolean).join(" · ")}</p>
        <Voice />
        <Words words={[height, build, hairColor && `${hairColor} hair`, eyeColor && `${eyeColor} eyes`]} />
      </div>
    </section>
  );
}

function Voice() {
  const { creation } = useCreationPanel();
  const sample = useStore(creation.person, (person) => person.sample);
  const { seconds } = useRecording(creation.recorder);
  const voice = useChosenVoice();
  // This return has to stay below the hooks, since React needs the same hooks to run in each
  // render.
  if (voice === "accepted") return <AcceptedVoiceRow />;
  // A recording shows its clock time, such as "00:07", and a file its seconds, such as "42s", or a
  // dash if they are unknown. With no voice chosen the value stays null, which selects the other
  // text below.
  const length =
    voice === "recording" ? timeOf(seconds) : voice && (sample?.seconds ? `${sample.seconds}s` : "—");
  return <p>{length ? `Voice · ${length}` : "No voice — add later"}</p>;
}

/** What the actor will consist of. */
function ActorPackage() {
  const { creation } = useCreationPanel();
  const person = useStore(creation.person);
  // The name is read from this without a check when the choice is "accepted", so that choice must
  // go together with a voice in this store.
  const accepted = useStore(creation.voice, (voice) => voice.accepted);
  const { name, actingInfluences, training } = useActorForm();
  const voice = useChosenVoice();
  // Photos are counted only as long as there is no actor. After that "Real Person" takes their
  // place in the list.
  const photos = photosOf(person).length;
  const shots = Object.keys(person.actor?.images ?? {}).length;
  return (
    <section className={styles.package}>
      <h3>📦 Actor Package</h3>
      <Words
        words={[
          person.actor ? "⭐ Real Person" : photos > 0 && counted(photos, "photo"),
          shots > 0 && counted(shots, "AI image"),
          voice === "accepted" ? accepted!.name : voice !== null && "Voice",
          name.trim() && "Vitals",
          (actingInfluences || training) && "Influences",
        ]}
      />
    </section>
  );
}

function Words({ words }: { words: (string | false)[] }) {
  // Callers pass false or an empty string for what isn't there, so they can list conditions
  // inline. If nothing remains, the whole row is left out.
  const present = words.filter(Boolean);
  if (present.length === 0) return null;
  return (
    <div className={styles.words}>
      {present.map((word) => (
        <Badge key={String(word)}>{word}</Badge>
      ))}
    </div>
  );
}

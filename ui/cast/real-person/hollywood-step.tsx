import { useState } from "react";
import { useStore } from "zustand";
import { Button } from "../../kit/button.tsx";
import { ErrorBox } from "../../kit/panel.tsx";
import { Picture } from "../../kit/picture.tsx";
import { Signs } from "../../kit/signs.tsx";
import { Spinner } from "../../kit/spinner.tsx";
import { Steps } from "../../kit/steps.tsx";
import { TextArea, type TextAreaProps } from "../../kit/text-field.tsx";
import { FormArea } from "../create/form-fields.tsx";
import { useActorForm, useCreationPanel } from "../create/panel.ts";
import { usePortraitPrices } from "../create/portrait-price.ts";
import { PhotoSlots } from "./photos-step.tsx";
import { RerenderButton } from "./rerender-button.tsx";
import { Shots } from "./shots.tsx";
import { renderAllShots, reshootTestPortrait, shootTestPortrait } from "./test-shoot.ts";
import styles from "./wizard.module.css";

const screens = {
  writing: Writing,
  "shooting-test": Shooting,
  "test-shot": TestShot,
  "rendering-all": Shooting,
  done: AllShots,
};

export function HollywoodStep() {
  const { creation } = useCreationPanel();
  const Screen = screens[useStore(creation.person, ({ shoot }) => shoot)];
  return (
    <>
      <h2>Step 3 — Direct Yourself</h2>
      <p className={styles.soft}>
        Write how you want to appear on screen. We'll shoot a test portrait first — you direct from there.
      </p>
      <Screen />
    </>
  );
}

function Writing() {
  const { creation } = useCreationPanel();
  const error = useStore(creation.person, ({ shootError }) => shootError);
  const { hollywoodDescription } = useActorForm();
  const prices = usePortraitPrices();
  return (
    <>
      <FormArea
        field="hollywoodDescription"
        label="Your Hollywood Description"
        rows={5}
        autoFocus
        placeholder="e.g. A 28-year-old filmmaker with the calm of a card player and the grin of a getaway driver. Athletic, moves like a dancer, at home in a tuxedo or a worn leather jacket."
      />
      {error && <ErrorBox message={error} />}
      <div className={styles.buttons}>
        <Button
          tone="gold"
          size="large"
          icon="camera"
          disabled={!hollywoodDescription.trim()}
          data-tip={prices.one}
          onClick={() => void shootTestPortrait(creation)}
        >
          Shoot test portrait
        </Button>
      </div>
    </>
  );
}

const phases = [
  { phase: "synthesizing", label: "Writing character bible" },
  { phase: "generating", label: "Shooting portrait" },
  { phase: "saving", label: "Saving" },
];

function Shooting() {
  const { creation } = useCreationPanel();
  const { shoot, phase, status } = useStore(creation.person);
  const isTest = shoot === "shooting-test";
  const now = phases.findIndex((each) => each.phase === phase);
  return (
    <div className={styles.shooting} role="status">
      <Spinner size={40} label="Shooting" />
      <b>{isTest ? "Shooting test portrait..." : "Rendering all shots..."}</b>
      {isTest ? (
        <Steps
          steps={phases.map(({ label }, index) => ({
            label,
            state: index < now ? "done" : index === now ? "active" : "waiting",
          }))}
        />
      ) : (
        <p>{status ?? "Rendering 3/4 shot, full body, close-up..."}</p>
      )}
      <small>~15–30 seconds</small>
    </div>
  );
}

function TestShot() {
  const { creation } = useCreationPanel();
  const { actor, notes, shootError } = useStore(creation.person);
  const prices = usePortraitPrices();
  const [addsPhotos, setAddsPhotos] = useState(false);
  const portrait = actor?.images?.portrait;
  const reshoot = () => void reshootTestPortrait(creation);
  return (
    <div className={styles.testShot}>
      {portrait && (
        <figure>
          <Picture path={portrait} alt="Portrait" />
          <figcaption>
            <Signs>🎬</Signs> Test Shot · Portrait
          </figcaption>
        </figure>
      )}
      <div>
        {shootError && <ErrorBox message={shootError} />}
        {portrait && <p>How does it look? Give notes and re-shoot, or approve it and render all shots.</p>}
        {portrait ? (
          <TextArea
            aria-label="Director notes"
            placeholder="Director notes... e.g. 'More dramatic lighting' or 'Leather jacket instead'"
            value={notes}
            onChange={(notes) => creation.person.setState({ notes })}
          />
        ) : (
          <Description label="Your Hollywood Description" rows={5} />
        )}
        {addsPhotos && (
          <>
            <h3>Add More Reference Photos</h3>
            <PhotoSlots />
            <Button icon="refresh" data-tip={prices.one} onClick={reshoot}>
              Re-shoot with new photos
            </Button>
          </>
        )}
        <div className={styles.buttons}>
          <Button icon="camera" aria-expanded={addsPhotos} onClick={() => setAddsPhotos(!addsPhotos)}>
            Add photos
          </Button>
          <Button icon="refresh" data-tip={prices.one} onClick={reshoot}>
            {portrait && notes.trim() ? "Re-shoot with notes" : "Re-shoot"}
          </Button>
          {portrait && (
            <Button
              tone="gold"
              icon="check"
              data-tip={prices.otherShots}
              onClick={() => void renderAllShots(creation)}
            >
              Looks good — render all shots
            </Button>
          )}
        </div>
      </div>
    </div>
  );
}

function AllShots() {
  return (
    <>
      <Shots title="All Shots — click to select primary" />
      <Description aria-label="Your Hollywood Description" rows={2} />
      <RerenderButton label="Re-render all with updated description" />
    </>
  );
}

/** What the shots are taken from, with the notes so far. */
function Description(props: Pick<TextAreaProps, "label" | "aria-label" | "rows">) {
  const { creation } = useCreationPanel();
  const { description } = useStore(creation.person);
  return (
    <TextArea
      {...props}
      placeholder="Want to change something? Update and re-render..."
      value={description}
      onChange={(description) => creation.person.setState({ description })}
    />
  );
}

import type { ReactNode } from "react";
import { useStore } from "zustand";
import { Button } from "../../kit/button.tsx";
import { Icon, type IconName } from "../../kit/icon.tsx";
import { Covered } from "../create/covered.tsx";
import { CreationScreen } from "../create/creation-screen.tsx";
import { useActorForm, useCreationPanel } from "../create/panel.ts";
import { onFirstPress } from "../first-press.ts";
import { VoiceDesignPanel } from "../voice/design-panel.tsx";
import { HollywoodStep } from "./hollywood-step.tsx";
import type { Person } from "./person-state.ts";
import { PhotosStep } from "./photos-step.tsx";
import { ReviewStep } from "./review-step.tsx";
import { saveRealPersonActor, stillComing } from "./save-person.ts";
import { useChosenVoice } from "./use-chosen-voice.ts";
import { VitalsStep } from "./vitals-step.tsx";
import { VoiceStep } from "./voice-step.tsx";
import styles from "./wizard.module.css";

const steps: { icon: IconName; label: string; screen: () => ReactNode }[] = [
  { icon: "film", label: "Vitals", screen: VitalsStep },
  { icon: "camera", label: "Photos", screen: PhotosStep },
  { icon: "sparkle", label: "Hollywood", screen: HollywoodStep },
  { icon: "microphone", label: "Voice", screen: VoiceStep },
  { icon: "check", label: "Review", screen: ReviewStep },
];

/** The user, or somebody they know, becomes an actor. */
export function RealPersonWizard() {
  const { creation, leave, stored, finish } = useCreationPanel();
  const person = useStore(creation.person);
  const { isOpen: isVoiceOpen } = useStore(creation.voice);
  const hasName = Boolean(useActorForm().name.trim());
  const hasVoice = useChosenVoice() !== null;
  const { step, actor, primary } = person;
  const Step = steps[step - 1]!.screen;
  const go = (by: number) => {
    creation.player.stop();
    creation.recorder.stop();
    creation.person.setState({ step: step + by });
  };

  function save() {
    const actorId = saveRealPersonActor(creation);
    if (!actorId) return;
    stored(actorId);
    finish();
  }
  const way = wayOn(person, hasName, hasVoice);
  const coming = stillComing(creation);
  return (
    <Covered
      by={isVoiceOpen && <VoiceDesignPanel headshotPath={actor?.images?.[primary]} />}
      onEscape={() => creation.voice.setState({ isOpen: false })}
    >
      <CreationScreen
        title="🎬 CAST A REAL PERSON"
        onClose={leave}
        footer={
          <>
            <Button size="large" tone="quiet" onClick={step === 1 ? leave : () => go(-1)}>
              {step === 1 ? "Cancel" : "Back"}
            </Button>
            {step < 5 ? (
              <Button
                size="large"
                // The shoot has a golden button of its own.
                tone={step === 3 && person.shoot !== "done" ? "plain" : "gold"}
                disabled={!way.isOpen}
                onClick={onFirstPress(() => go(1))}
              >
                {way.label}
              </Button>
            ) : (
              <Button
                size="large"
                tone="gold"
                icon="check"
                disabled={!hasName}
                waiting={Boolean(coming)}
                data-tip={coming}
                onClick={onFirstPress(save)}
              >
                Save Actor
              </Button>
            )}
          </>
        }
      >
        <div className={styles.wizard}>
          <ol className={styles.steps}>
            {steps.map(({ icon, label }, index) => (
              <li
                key={label}
                data-is={index + 1 < step ? "done" : index + 1 === step ? "now" : "later"}
                aria-current={index + 1 === step ? "step" : undefined}
              >
                <Icon name={index + 1 < step ? "check" : icon} size={14} />
                {label}
              </li>
            ))}
          </ol>
          <Step />
        </div>
      </CreationScreen>
    </Covered>
  );
}

function wayOn({ step, photos, actor }: Person, hasName: boolean, hasVoice: boolean) {
  if (step === 1) return { isOpen: hasName, label: "Continue" };
  if (step === 2) {
    const missing = photos.slice(0, 3).filter((photo) => !photo).length;
    if (missing > 0) return { isOpen: false, label: `Need ${missing} more photo${missing === 1 ? "" : "s"}` };
  }
  if (step === 3 && Object.keys(actor?.images ?? {}).length === 0) {
    return { isOpen: false, label: "Generate images first" };
  }
  return { isOpen: true, label: step === 4 && !hasVoice ? "Skip Voice" : "Continue" };
}

/*
 * Lets the user give the actor a voice in one of two ways: by recording or a file, or by
 * describing one that is then designed. Everything that has to outlast a tab lives in the
 * creation's stores, so the parts pass no props to each other. The describe tab sends the form's
 * words to designVoiceFromForm, and an accepted voice comes back through the voice store, which
 * changes what the tab shows.
 */
import { useStore } from "zustand";
import { Button } from "../../kit/button.tsx";
import { Signs } from "../../kit/signs.tsx";
import { Tabs } from "../../kit/tabs.tsx";
import { FormArea } from "../create/form-fields.tsx";
import { useActorForm, useCreationPanel } from "../create/panel.ts";
import { AcceptedVoiceRow } from "../voice/accepted-voice.tsx";
import { designVoiceFromForm, voiceWords } from "../voice/design-voices.ts";
import { TryLine } from "../voice/try-line.tsx";
import { ChosenMark } from "./chosen-mark.tsx";
import { RecorderPanel } from "./recorder-panel.tsx";
import { SampleFile } from "./sample-file.tsx";
import styles from "./wizard.module.css";

/**
 * Only shown to be read aloud; the curly quotation marks are added where it is drawn, so they
 * don't belong in the text.
 */
const readAloudScript =
  "The morning sun cast long shadows across the empty parking lot. She paused at the entrance, checking her phone one last time before pushing through the heavy glass doors. The lobby was quiet, almost too quiet for a Wednesday afternoon.";

/**
 * The open tab is kept in the person store and not in the component, so it is still selected when
 * the step is drawn again for the same creation.
 */
export function VoiceStep() {
  const { creation } = useCreationPanel();
  const tab = useStore(creation.person, ({ voiceTab }) => voiceTab);
  return (
    <>
      <h2>Step 4 — Your Voice</h2>
      <p className={styles.soft}>
        Clone your actual voice or describe the voice you want. You'll hear it speak before you save — this is
        the moment your AI actor comes to life.
      </p>
      <Tabs
        label="Your voice"
        tabs={[
          { id: "record", label: "🎙 Record a Script" },
          { id: "describe", label: "✏️ Describe a Voice" },
        ]}
        selected={tab}
        onSelect={(voiceTab) => creation.person.setState({ voiceTab })}
      />
      {tab === "record" ? <RecordTab /> : <DescribeTab />}
    </>
  );
}

function RecordTab() {
  return (
    <>
      <figure className={styles.script}>
        <figcaption>READ THIS ALOUD</figcaption>
        <blockquote>“{readAloudScript}”</blockquote>
      </figure>
      <RecorderPanel />
      <SampleFile />
      <p className={styles.soft}>
        <Signs>💡</Signs> A quiet room and natural speaking voice work best. You can skip this step and add
        voice later from the actor's profile.
      </p>
    </>
  );
}

/**
 * Before a voice is accepted there is one button to design it; afterwards the voice's row, a
 * smaller "Change" button and a line to try take its place. Both buttons call the same function.
 * When the words still give the prompt that the present voices were made from, it only opens the
 * panel again and designs nothing new.
 */
function DescribeTab() {
  const { creation } = useCreationPanel();
  // Read from the form so that the buttons follow the typing. A description of nothing but spaces
  // is trimmed to an empty text and keeps them disabled.
  const { voiceDescription } = useActorForm();
  const accepted = useStore(creation.voice, (voice) => voice.accepted);
  // While a search runs, soughtFor holds its prompt. Comparing with null, not with truthiness,
  // counts a search as running whatever the prompt says.
  const isDesigning = useStore(creation.voice, ({ soughtFor }) => soughtFor !== null);
  return (
    <>
      <FormArea
        field="voiceDescription"
        label="DESCRIBE THE VOICE"
        rows={4}
        placeholder='e.g. "Deep baritone, slight Southern warmth, measured and deliberate — the kind of voice that makes a room go quiet."'
      />
      {accepted ? (
        <>
          <AcceptedVoiceRow>
            <ChosenMark kind="accepted" />
            <Button
              size="small"
              waiting={isDesigning}
              disabled={!voiceDescription.trim()}
              onClick={() => void designVoiceFromForm(creation)}
            >
              Change
            </Button>
          </AcceptedVoiceRow>
          <section className={styles.hear}>
            <h3>Hear Your AI Voice</h3>
            <TryLine
              words={voiceWords(creation)}
              label="Type any line. Hear exactly how your character will speak on screen."
              placeholder="Type any line to hear this voice…"
              button="Hear It"
            />
          </section>
        </>
      ) : (
        <div className={styles.buttons}>
          <Button
            icon="microphone"
            waiting={isDesigning}
            disabled={!voiceDescription.trim()}
            onClick={() => void designVoiceFromForm(creation)}
          >
            Design This Voice
          </Button>
        </div>
      )}
      <p className={styles.soft}>
        <Signs>✨</Signs> Our AI designs 3 unique voices from your description. Listen to all three and pick
        the one that feels right — then type any line to hear your character speak.
      </p>
    </>
  );
}

import { useStore } from "zustand";
import { Badge } from "../../kit/chip.tsx";
import { Spinner } from "../../kit/spinner.tsx";
import { CreationScreen } from "../create/creation-screen.tsx";
import { useCreationPanel } from "../create/panel.ts";
import { chipColor } from "../vocabulary.ts";
import styles from "./result.module.css";

/** Going back cancels nothing: what is ordered is paid for, and shows itself when it is there. */

export function HeadshotGeneratingScreen() {
  const { creation } = useCreationPanel();
  const profile = useStore(creation.builder, (state) => state.profile)!;
  return (
    <CreationScreen
      title="📸 GENERATING HEADSHOT"
      subtitle="This takes a few seconds…"
      onClose={() => creation.builder.setState({ step: "builder" })}
      look="centred"
    >
      <Spinner size={40} label="Generating Headshot" />
      <div>
        <h2 className={styles.doing}>Generating Headshot</h2>
        <p>{profile.name}</p>
        <p className={styles.soft}>
          {profile.resolvedGender} · {profile.age} · {profile.ethnicity}
        </p>
      </div>
      <div className={styles.chips}>
        {profile.allChips.slice(0, 8).map((chip) => (
          <Badge key={chip} colour={chipColor(chip)}>
            {chip}
          </Badge>
        ))}
      </div>
    </CreationScreen>
  );
}

export function VoiceGeneratingScreen() {
  const { creation } = useCreationPanel();
  const profile = useStore(creation.builder, (state) => state.profile)!;
  return (
    <CreationScreen
      title="🎙 DESIGNING VOICE"
      subtitle="Creating 3 unique AI voices…"
      onBack={() => creation.builder.setState({ step: "headshot" })}
      backTip="Back to headshot"
      look="centred"
    >
      <Spinner size={40} label="Designing Voice with AI" />
      <div>
        <h2 className={styles.doing}>Designing Voice with AI</h2>
        <p>{profile.name}</p>
        <p className={styles.soft}>Generating 3 unique voices for this character…</p>
      </div>
    </CreationScreen>
  );
}

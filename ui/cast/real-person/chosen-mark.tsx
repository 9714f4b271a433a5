import { Button } from "../../kit/button.tsx";
import { Badge } from "../../kit/chip.tsx";
import { useCreationPanel } from "../create/panel.ts";
import type { VoiceKind } from "./person-state.ts";
import { useChosenVoice } from "./use-chosen-voice.ts";

const names: Record<VoiceKind, string> = { recording: "take", file: "file", accepted: "voice" };

/** Says which of several voices the actor gets, and takes another one. */
export function ChosenMark({ kind }: { kind: VoiceKind }) {
  const { creation } = useCreationPanel();
  if (useChosenVoice() === kind) return <Badge colour="var(--green)">✓ Using this {names[kind]}</Badge>;
  return (
    <Button size="small" onClick={() => creation.person.setState({ chosenVoice: kind })}>
      Use this {names[kind]}
    </Button>
  );
}

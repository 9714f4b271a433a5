import { useState } from "react";
import { createSoundPlayer, type SoundPlayer, usePlaying } from "../sound/player.ts";
import { VoiceButton } from "../sound/voice-button.tsx";
import { Waveform } from "../sound/waveform.tsx";
import { Shown } from "./shown.tsx";

export function Sounds() {
  return (
    <Shown title="Voices and sounds">
      <Panel names={["Voice 1", "Voice 2", "Voice 3"]} />
      <Panel names={["Wind howling"]} />
      <div className="row" style={{ flexWrap: "nowrap" }}>
        <VoiceButton label="a voice on its way" isPlaying={false} waiting onPress={() => {}} />
        <VoiceButton label="no voice" isPlaying={false} disabled onPress={() => {}} />
        <Waveform voice="nobody" bars={32} />
      </div>
    </Shown>
  );
}

/** What starts in a panel ends what played there; other panels go on. */
function Panel({ names }: { names: string[] }) {
  const [player] = useState(createSoundPlayer);
  return names.map((name) => <Line key={name} name={name} player={player} />);
}

function Line({ name, player }: { name: string; player: SoundPlayer }) {
  return (
    <div className="row" style={{ flexWrap: "nowrap" }}>
      <VoiceButton
        label={name}
        isPlaying={usePlaying(player) === name}
        onPress={() => void player.toggle(name, hum(name.length * 20))}
      />
      {name}
      <Waveform voice={name} player={player} sound={name} />
    </div>
  );
}

/** Three seconds of one note. */
function hum(pitch: number): Blob {
  const rate = 8000;
  const wave = Uint8Array.from(
    { length: rate * 3 },
    (_, at) => 128 + 20 * Math.sin((at / rate) * pitch * 2 * Math.PI),
  );
  const head = new DataView(new ArrayBuffer(44));
  [..."RIFF....WAVEfmt "].forEach((letter, at) => void head.setUint8(at, letter.charCodeAt(0)));
  [..."data"].forEach((letter, at) => void head.setUint8(36 + at, letter.charCodeAt(0)));
  head.setUint32(4, 36 + wave.length, true);
  head.setUint32(16, 16, true);
  // Plain samples, one channel, eight bits.
  head.setUint16(20, 1, true);
  head.setUint16(22, 1, true);
  head.setUint32(24, rate, true);
  head.setUint32(28, rate, true);
  head.setUint16(32, 1, true);
  head.setUint16(34, 8, true);
  head.setUint32(40, wave.length, true);
  return new Blob([head, wave], { type: "audio/wav" });
}

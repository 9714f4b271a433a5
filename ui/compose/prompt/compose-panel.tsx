import { useEffect, useState } from "react";
import { useKeys } from "../../kit/keys.ts";
import { useComposeStore } from "../../stores/compose.ts";
import { compose, currentScenes } from "../compose-take.ts";
import { beginMusicAnew } from "../music-settings.ts";
import { createSoundtrack } from "../soundtrack.ts";
import { TabbedPanel } from "../tabbed-panel.tsx";
import { MusicTab } from "./music-tab.tsx";
import { SfxTab } from "./sfx-tab.tsx";
import { SoundDesignTab } from "./sound-design-tab.tsx";

const tabs = [
  { id: "music", label: "MUSIC" },
  { id: "sound-design", label: "SOUND DESIGN" },
  { id: "sound-effects", label: "SFX" },
] as const;

/** Where a piece of music, or a sound, is described. */
export function ComposePanel() {
  const [tab, setTab] = useState<(typeof tabs)[number]["id"]>("music");
  useEffect(() => {
    const { registerComposeCallback, registerSoundtrackCallback } = useComposeStore.getState();
    registerComposeCallback(compose);
    registerSoundtrackCallback(() => createSoundtrack());
    return () => {
      registerComposeCallback(null);
      registerSoundtrackCallback(null);
      beginMusicAnew();
    };
  }, []);
  useKeys({
    "mod+enter": ({ target }) => {
      if (!isInput(target) && currentScenes().length > 0) void compose();
    },
  });
  return (
    <TabbedPanel label="What to make" tabs={tabs} selected={tab} onSelect={setTab}>
      {tab === "music" && <MusicTab />}
      {tab === "sound-design" && <SoundDesignTab />}
      {tab === "sound-effects" && <SfxTab />}
    </TabbedPanel>
  );
}

/** Here sliders and boxes count as typing too: whoever sets one isn't done. */
export function isInput(target: EventTarget | null): boolean {
  return target instanceof Element && target.matches("input, textarea");
}

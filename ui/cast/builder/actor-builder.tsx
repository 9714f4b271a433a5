/*
 * Chooses the screen that fits the builder's step. The step alone can't tell waiting from done, so
 * the look and voice stores are asked whether something is still on its way.
 */
import { useStore } from "zustand";
import { useCreationPanel } from "../create/panel.ts";
import { ActorBuilderScreen } from "./actor-builder-screen.tsx";
import { ActorCreatedPreviewScreen } from "./actor-created-preview-screen.tsx";
import { HeadshotGeneratingScreen, VoiceGeneratingScreen } from "./generating-screens.tsx";
import { HeadshotResultScreen } from "./headshot-result-screen.tsx";
import { VoiceResultScreen } from "./voice-result-screen.tsx";

/** An actor put together from words: ingredients, a face, a voice, and a last look. */
export function ActorBuilder() {
  const { creation } = useCreationPanel();
  // Each selector gives a plain value, so a typed letter in the name doesn't render this again.
  const step = useStore(creation.builder, (builder) => builder.step);
  const isPainting = useStore(creation.look, ({ painting }) => painting !== null);
  const isDesigning = useStore(creation.voice, ({ soughtFor }) => soughtFor !== null);
  switch (step) {
    case "headshot":
      // The same step shows the waiting screen while a portrait is being painted, and the result
      // afterwards.
      return isPainting ? <HeadshotGeneratingScreen /> : <HeadshotResultScreen />;
    case "voice":
      return isDesigning ? <VoiceGeneratingScreen /> : <VoiceResultScreen />;
    case "preview":
      return <ActorCreatedPreviewScreen />;
    default:
      return <ActorBuilderScreen />;
  }
}

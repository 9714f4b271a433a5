import type { ReactNode } from "react";
import { useStore } from "zustand";
import { useCreationPanel } from "../create/panel.ts";
import { ActorBuilderScreen } from "./actor-builder-screen.tsx";
import { ActorCreatedPreviewScreen } from "./actor-created-preview-screen.tsx";
import type { BuilderStep } from "./builder-state.ts";
import { HeadshotGeneratingScreen, VoiceGeneratingScreen } from "./generating-screens.tsx";
import { HeadshotResultScreen } from "./headshot-result-screen.tsx";
import { VoiceResultScreen } from "./voice-result-screen.tsx";

const screens: Record<BuilderStep, () => ReactNode> = {
  builder: ActorBuilderScreen,
  "headshot-generating": HeadshotGeneratingScreen,
  "headshot-result": HeadshotResultScreen,
  "voice-generating": VoiceGeneratingScreen,
  "voice-result": VoiceResultScreen,
  preview: ActorCreatedPreviewScreen,
};

/** An actor put together from words: ingredients, a face, a voice, and a last look. */
export function ActorBuilder() {
  const { creation } = useCreationPanel();
  const Screen = screens[useStore(creation.builder, ({ step }) => step)];
  return <Screen />;
}

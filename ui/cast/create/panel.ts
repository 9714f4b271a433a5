import { createContext, useContext } from "react";
import { useStore } from "zustand";
import { useCastStore } from "../../stores/cast.ts";
import { type ActorForm, formOf } from "./actor-form.ts";
import type { Creation } from "./creation.ts";

/** What every screen of the creation panel can do with it. */
export interface CreationPanel {
  creation: Creation;
  /** Keeps everything: back to the four ways, or out of a panel that has one only. */
  leave(): void;
  hasChooser: boolean;
  /** The user wants no actor after all, or this one as they were. */
  giveUp(): Promise<void>;
  /** The new actor is in the library, and the screen stays. */
  stored(actorId: string): void;
  /** The panel has done its work. With an id, its host shows that new actor. */
  finish(actorId?: string): void;
}

export const PanelContext = createContext<CreationPanel | null>(null);

export function useCreationPanel(): CreationPanel {
  const panel = useContext(PanelContext);
  if (!panel) throw new Error("This screen stands in no creation panel.");
  return panel;
}

/** The form as it reads now: what was typed, over the actor who is being changed, or who was just stored. */
export function useActorForm(): ActorForm {
  const { creation } = useCreationPanel();
  const typed = useStore(creation.typed);
  const storedActorId = useStore(creation.screen, (screen) => screen.storedActorId);
  const actorId = creation.editActorId ?? storedActorId;
  const actor = useCastStore(({ actors }) => actors.find(({ id }) => id === actorId));
  return { ...formOf(actor), ...typed };
}

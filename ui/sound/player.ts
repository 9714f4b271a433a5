import { useStore } from "zustand";
import { createStore, type StoreApi } from "zustand/vanilla";
import { localUrl } from "../kit/local-url.ts";

/** A file, an address, or what came from a service. */
export type Sound = string | Blob | { audioBase64: string; mediaType?: string };

/** One panel's player: what starts stops what played before. Sounds have names, by which a button knows its own. */
export interface SoundPlayer {
  playing: StoreApi<string | null>;
  /** Fails when the sound can't be played. */
  play(name: string, sound: Sound): Promise<void>;
  stop(): void;
  /** Plays it, or stops it when it is the one that plays. */
  toggle(name: string, sound: Sound): Promise<void>;
  /** How much of the present sound was heard, from 0 to 1. */
  progress(): number;
}

export function createSoundPlayer(): SoundPlayer {
  const playing = createStore<string | null>(() => null);
  let present: { audio: HTMLAudioElement; release: () => void } | null = null;

  function stop(): void {
    present?.audio.pause();
    present?.release();
    present = null;
    playing.setState(null, true);
  }

  async function play(name: string, sound: Sound): Promise<void> {
    stop();
    const { url, release } = addressOf(sound);
    const audio = new Audio(url);
    const mine = { audio, release };
    present = mine;
    playing.setState(name, true);
    audio.onended = () => present === mine && stop();
    try {
      await audio.play();
    } catch (error) {
      // Another press may have stopped it before it began.
      if (present !== mine) return;
      stop();
      throw error;
    }
  }

  return {
    playing,
    play,
    stop,
    toggle: async (name, sound) => (playing.getState() === name ? stop() : play(name, sound)),
    progress: () => (present?.audio.duration ? present.audio.currentTime / present.audio.duration : 0),
  };
}

/** The name of the sound that plays. */
export function usePlaying({ playing }: SoundPlayer): string | null {
  return useStore(playing);
}

function addressOf(sound: Sound): { url: string; release: () => void } {
  if (typeof sound === "string") return { url: localUrl(sound), release: () => {} };
  const url = URL.createObjectURL(sound instanceof Blob ? sound : blobOf(sound));
  return { url, release: () => URL.revokeObjectURL(url) };
}

function blobOf({ audioBase64, mediaType }: { audioBase64: string; mediaType?: string }): Blob {
  const bytes = Uint8Array.from(atob(audioBase64), (character) => character.charCodeAt(0));
  return new Blob([bytes], { type: mediaType || "audio/mpeg" });
}

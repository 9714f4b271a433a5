/*
 * Keeps the lists of imported videos and audio files, apart from each other. An added file gets
 * its id and time here, goes to the end of its list, and is later found or removed by the id that
 * the add returned.
 */
import type { ImportedMedia } from "../../common/edit/imported-media.ts";
import { newId } from "../../common/identifiers.ts";
import { recordWithId, without } from "../../common/records.ts";
import { createStore } from "./create-store.ts";

/** Video and audio files brought into the Edit and Compose tabs. */
export interface ImportedMediaStore {
  videos: ImportedMedia[];
  audios: ImportedMedia[];

  /** Both answer the new record's id. */
  addVideo(file: NewImport): string;
  addAudio(file: NewImport): string;
  removeVideo(id: string): void;
  removeAudio(id: string): void;
  getVideoById(id: string): ImportedMedia | null;
  getAudioById(id: string): ImportedMedia | null;
  clearImportedMedia(): void;
}

export type NewImport = Omit<ImportedMedia, "id" | "importedAt">;

export const useImportedMediaStore = createStore<ImportedMediaStore>((set, get) => ({
  videos: [],
  audios: [],

  addVideo(file) {
    const video = imported("imported_video", file);
    // Builds a new array because createStore compares fields by identity: a push into the old one
    // would go unnoticed by subscribers.
    set(({ videos }) => ({ videos: [...videos, video] }));
    return video.id;
  },
  addAudio(file) {
    const audio = imported("imported_audio", file);
    set(({ audios }) => ({ audios: [...audios, audio] }));
    return audio.id;
  },
  removeVideo: (id) => set(({ videos }) => ({ videos: without(videos, id) })),
  removeAudio: (id) => set(({ audios }) => ({ audios: without(audios, id) })),
  // Searches the videos only, so the id of an audio file gives null.
  getVideoById: (id) => recordWithId(get().videos, id) ?? null,
  getAudioById: (id) => recordWithId(get().audios, id) ?? null,
  clearImportedMedia: () => set({ videos: [], audios: [] }),
}));

function imported(kind: string, file: NewImport): ImportedMedia {
  // The id and time come after the spread, so they win even if the given object carries such
  // fields at run time.
  return { ...file, id: newId(kind), importedAt: new Date().toISOString() };
}

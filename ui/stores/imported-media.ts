import { newId } from "../../common/identifiers.ts";
import { without } from "../../common/records.ts";
import { createStore } from "./create-store.ts";

/** Video and audio files brought into the Edit and Compose tabs, in memory only. */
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

export interface ImportedMedia {
  id: string;
  name: string;
  filePath: string;
  /** Seconds; 0 when unknown. */
  duration: number;
  /** Bytes. */
  fileSize: number;
  importedAt: string;
}

export type NewImport = Omit<ImportedMedia, "id" | "importedAt">;

export const useImportedMediaStore = createStore<ImportedMediaStore>((set, get) => ({
  videos: [],
  audios: [],

  addVideo(file) {
    const video = imported("imported_video", file);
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
  getVideoById: (id) => get().videos.find((video) => video.id === id) ?? null,
  getAudioById: (id) => get().audios.find((audio) => audio.id === id) ?? null,
  clearImportedMedia: () => set({ videos: [], audios: [] }),
}));

function imported(kind: string, file: NewImport): ImportedMedia {
  return { ...file, id: newId(kind), importedAt: new Date().toISOString() };
}

import type { PhaseMessageEvent } from "../../common/create/render-progress.ts";
import type { Result } from "../../common/result.ts";
import type { Contract, FilmContract } from "./contract.ts";
import type { WorldContracts, WorldEvents } from "./worlds.ts";

/** Pictures made from a description, the lookbook and trained worlds. */
export interface CreateContracts
  extends PictureRequestContracts,
    PictureListContracts,
    LookbookContracts,
    WorldContracts {}

/** The lookbook of the open film: sections of items, which are folders of pictures. Without a film they are empty. */
interface LookbookContracts {
  /** The items of a section; with an empty name, the sections. */
  "render:list-folders": Contract<{ section: string }, { folders: LookbookFolderEntry[] }>;
  /** All pictures of an item; with an empty name, those that lie loose in the section. */
  "render:list-folder-images": Contract<{ section: string; folderName: string }, { images: ListedPicture[] }>;
  /** Copies a picture into a section, where it lies loose. */
  "render:save-image": FilmContract<{ srcPath: string; section: string }, Result<{ savedPath: string }>>;
  /** Copies a picture into an item. */
  "render:save-to-folder": FilmContract<
    { srcPath: string; section: string; folderName: string },
    Result<{ savedPath: string }>
  >;
  /** It succeeds also when the folder is there already. */
  "render:create-folder": FilmContract<{ section: string; name: string }, Result<{ path: string }>>;
  /** With `unlessPinned`, a picture that a scene's bin shows stays, and the answer says so. */
  "render:delete-from-folder": FilmContract<
    { filePath: string; unlessPinned?: boolean },
    Result & { isPinned?: boolean }
  >;
}

export interface LookbookFolderEntry {
  name: string;
  path: string;
}

export interface CreateEvents extends WorldEvents {
  "render:progress": PhaseMessageEvent;
}

interface PictureRequestContracts {
  /** Turns rough words into a prompt for a picture model. */
  "render:generate-prompt": Contract<CreatePromptRequest, Result<{ prompt: string }>>;
  "render:generate": FilmContract<
    CreateRenderRequest,
    Result<{ images: string[]; generatedPrompt?: string }>
  >;
}

export interface CreatePromptRequest {
  /** The render mode that the prompt is for. */
  model: string;
  input: string;
  /** "@image1: Face Reference, @image2: Location" */
  imageLabels?: string;
}

export interface CreateRenderRequest {
  /** A render mode. One that isn't known paints like "worlds". */
  model: string;
  prompt: string;
  imageCount?: number;
  /** "2.39:1" */
  frameSize?: string;
  refs?: (CreateReferenceInput | string)[];
  worldLoras?: WorldLoraInput[];
  accessToken?: string | null;
  /** 0 to 100. No model takes it yet. */
  strength?: number;
}

export interface CreateReferenceInput {
  path: string;
  /** What the picture stands for: a label of DIAL IT IN, or an angle of a character sheet. */
  type: string;
  /** What a "custom" picture is for. */
  customInstruction?: string;
}

/** The trained weights of the film's own world. */
export interface WorldLoraInput {
  path: string;
  scale: number;
}

/** Pictures of the open film to choose from. Without one there are none. */
interface PictureListContracts {
  /** What was saved in a section of the lookbook: the newest 20, or all of them with the newest first. */
  "render:list-images": Contract<{ section: string; all?: boolean }, { images: ListedPicture[] }>;
  /** Newest first, at most 80 unless all are asked for. */
  "renders:list-bin": Contract<{ all?: boolean } | undefined, { images: ListedPicture[] }>;
  "renders:list-captures": Contract<{ all?: boolean } | undefined, { images: ListedPicture[] }>;
}

export interface ListedPicture {
  name: string;
  path: string;
}

import type { Contract } from "./contract.ts";

/** Pictures made from a description, the lookbook and trained worlds. */
export interface CreateContracts extends PictureListContracts {}
export type CreateEvents = Record<never, never>;

/** Pictures of the open film to choose from. Without one there are none. */
interface PictureListContracts {
  /** What was saved in a section of the lookbook, at most 20. */
  "render:list-images": Contract<{ section: string }, { images: ListedPicture[] }>;
  /** Newest first, at most 80. */
  "renders:list-bin": Contract<void, { images: ListedPicture[] }>;
  "renders:list-captures": Contract<void, { images: ListedPicture[] }>;
}

export interface ListedPicture {
  name: string;
  path: string;
}

/** Pictures made from a description, the lookbook and trained worlds. Nothing is asked or told yet. */
export type CreateContracts = Record<never, never>;
export type CreateEvents = Record<never, never>;

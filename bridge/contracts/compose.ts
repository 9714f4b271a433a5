/** Music, songs and sounds. Nothing is asked or told yet. */
export type ComposeContracts = Record<never, never>;
export type ComposeEvents = Record<never, never>;

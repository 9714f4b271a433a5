/** What the service can make in one piece, in seconds. */
export const longestMusic = 600;
export const longestSoundEffect = 30;

/** How much it reads, in characters. */
export const longestMusicText = 4100;
export const longestEffectText = 450;

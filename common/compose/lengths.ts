/** What the service can make in one piece, in seconds. */
export const longestMusic = 600;
export const longestSoundEffect = 30;

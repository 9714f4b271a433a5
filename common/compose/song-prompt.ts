/** Below it stands what happens in the scene that a song is for, at the end of its prompt. */
export const sceneOfSong = "What happens in the scene, not to be sung as it stands:";

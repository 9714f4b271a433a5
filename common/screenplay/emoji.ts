/** What chat programs put around names and into speeches, with the space ahead of it. */
export const emoji =
  / ?(?:\p{Extended_Pictographic}|\p{Regional_Indicator})(?:\uFE0F|\u200D|\p{Emoji_Modifier})*/gu;

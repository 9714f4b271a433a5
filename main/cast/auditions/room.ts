/** The room in which every audition is played, whatever the scene's own place is. */
export interface AuditionRoom {
  /** Stands word for word at the start of the master prompt. */
  opening: string;
  closing: string;
  /** What is filmed when nobody could plan the audition. */
  plainPrompt: string;
  plainShot: string;
}

const plainEnding = " Raw, intimate audition tape. Scene begins already in motion. No static opening frame.";

const forOne: AuditionRoom = {
  opening:
    "One actor in a black box rehearsal space with flat black painted walls. Metal folding chairs stand in the " +
    "background. One bare practical bulb hangs visibly overhead and casts warm light downward, with natural shadows. " +
    "The actor sits on a folding chair facing the camera, framed from the chest or shoulders up, and holds loose " +
    "script pages (sides) in one hand, glancing at them now and then, as people do in real auditions. An intimate, " +
    "raw feel, as if a real audition were being watched from across the room.",
  closing: "Scene begins with the actor already in motion, mid-monologue. No static opening frame.",
  plainPrompt:
    "One actor in a black box rehearsal space with flat black painted walls. Single overhead light. The actor sits on " +
    `a folding chair facing the camera, framed from the chest up, holding loose script pages.${plainEnding}`,
  plainShot:
    "Medium shot: actor from chest up, black wall behind them. Natural performance, glancing at script pages.",
};

const forTwo: AuditionRoom = {
  opening:
    "Two actors in a black box rehearsal space with flat black painted walls. Three or four metal folding chairs stand " +
    "behind them. One bare practical bulb or a small spotlight hangs visibly overhead and casts warm light downward, " +
    "with natural shadows. The actors sit on folding chairs, facing each other at conversational distance. A medium " +
    "two-shot frames both from the chest up, wide enough to show the chairs around them. Each holds loose script pages " +
    "(sides) in one hand and glances at them now and then, as people do in real auditions. These glances make the " +
    "performance feel authentic: two actors who are really trying to get the role. An intimate, raw feel, as if a real " +
    "audition were being watched from across the room.",
  closing: "Scene begins with both actors already in motion, mid-conversation. No static opening frame.",
  plainPrompt:
    "Two actors in a black box rehearsal space with flat black painted walls. Folding chairs visible behind them. Both " +
    `actors framed from the chest up in a medium two-shot, holding loose script pages.${plainEnding}`,
  plainShot:
    "Medium two-shot: both actors from chest up, black walls and chairs visible. Natural head turns and eye contact as " +
    "they exchange lines.",
};

export function auditionRoom(actors: number): AuditionRoom {
  return actors === 1 ? forOne : forTwo;
}

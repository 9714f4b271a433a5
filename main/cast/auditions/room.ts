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

/** Whoever is not counted stays out of the picture, and somebody else speaks their lines. */
function forSeveral(actors: number): AuditionRoom {
  const [many, all, shot] =
    actors > 2 ? [`${actors} actors`, "all", "group shot"] : ["Two actors", "both", "two-shot"];
  return {
    opening:
      `${many} in a black box rehearsal space with flat black painted walls. Three or four metal folding chairs stand ` +
      "behind them. One bare practical bulb or a small spotlight hangs visibly overhead and casts warm light downward, " +
      "with natural shadows. The actors sit on folding chairs, facing each other at conversational distance. A medium " +
      `${shot} frames ${all} from the chest up, wide enough to show the chairs around them. Each holds loose script pages ` +
      "(sides) in one hand and glances at them now and then, as people do in real auditions. These glances make the " +
      `performance feel authentic: ${many.toLowerCase()} who are really trying to get the role. An intimate, raw feel, as ` +
      "if a real audition were being watched from across the room.",
    closing: `Scene begins with ${all} actors already in motion, mid-conversation. No static opening frame.`,
    plainPrompt:
      `${many} in a black box rehearsal space with flat black painted walls. Folding chairs visible behind them. ` +
      `${all === "all" ? "All" : "Both"} actors framed from the chest up in a medium ${shot}, holding loose script ` +
      `pages.${plainEnding}`,
    plainShot:
      `Medium ${shot}: ${all} actors from chest up, black walls and chairs visible. Natural head turns and eye contact as ` +
      "they exchange lines.",
  };
}

export function auditionRoom(actors: number): AuditionRoom {
  return actors === 1 ? forOne : forSeveral(actors);
}

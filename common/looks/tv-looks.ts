import type { KnownLook } from "./style-entries.ts";

/** Looks of television and online video, under nicknames. The ids are what stored films hold. */
export const tvLooks: Record<"prestige" | "sitcom" | "digital", readonly KnownLook[]> = {
  prestige: [
    {
      id: "breakingbad",
      label: "Meth Empire Desert",
      subtitle: "Chemistry pays badly, at first, 2008-13",
      description:
        "golden desert under wide skies, camper-van scenes, time-lapse montages, slow zooms in confrontations, yellow interiors, odd low angles",
    },
    {
      id: "got",
      label: "Medieval Throne War",
      subtitle: "Winter takes its time, 2011-19",
      description:
        "medieval battles, candlelit castles, cold northern blue against warm southern gold, furs and steel, dragons and fire",
    },
    {
      id: "handmaid",
      label: "Dystopia Handmaid",
      subtitle: "Blessed be the colour red, 2017+",
      description:
        "desaturated institutional interiors, red cloaks on grey concrete, oppressive symmetry, soft window light, suffocating close-ups",
    },
    {
      id: "madmen",
      label: "1960s Ad Agency",
      subtitle: "Lunch is three drinks, 2007-15",
      description:
        "mid-century offices, cigarette haze, saturated 60s palette, low ceilings in frame, composed static shots, exact period design",
    },
    {
      id: "peaky",
      label: "British Crime Empire",
      subtitle: "Sharp caps, sharper tempers, 2013-22",
      description:
        "industrial fog and soot, slow-motion walks to anachronistic music, backlit smoke, everything desaturated except fire and blood",
    },
    {
      id: "ozark",
      label: "Lake Country Blue Money",
      subtitle: "Laundry by the water, 2017-22",
      description:
        "heavy blue grade, wooded lake country, family tension at home, cold natural light, dim wood-panelled rooms, long patient dread",
    },
    {
      id: "squidgame",
      label: "Korean Survival Game",
      subtitle: "Children's games, adult stakes, 2021",
      description:
        "candy-coloured game sets against a grim reality, masked guards in uniform rows, stark geometric spaces, high overhead shots",
    },
    {
      id: "bridgerton",
      label: "Regency Romance",
      subtitle: "Dearest gentle dancer, 2020+",
      description:
        "lush gardens, pastel ball gowns, golden candlelight, sweeping ballroom moves, flowers in every frame, soft-focus close-ups",
    },
  ],
  sitcom: [
    {
      id: "friends",
      label: "NYC Coffee Shop Gang",
      subtitle: "The sofa is always free, 1994-2004",
      description:
        "bright multi-camera lighting, warm colourful apartments, laugh-track pacing, frontal stage-like sets, ensemble blocking",
    },
    {
      id: "office",
      label: "Mockumentary Office",
      subtitle: "Paper, pranks, glances, 2005-13",
      description:
        "talking-head interviews, documentary handheld, fluorescent office light, awkward zooms, looks into the lens, plain grey rooms",
    },
    {
      id: "nothing",
      label: "Absurdist Nothing Show",
      subtitle: "Soup, parking, no hugging, 1989-98",
      description:
        "city apartment and diner, bright even light, multi-camera coverage, mundane situations escalating, a four-person ensemble",
    },
  ],
  digital: [
    {
      id: "vlog",
      label: "Vlog Confessional",
      subtitle: "Hey everyone, welcome back, 2010s+",
      description:
        "one camera facing the creator, lived-in room background, soft window light, direct address, jump cuts, casual intimacy",
    },
    {
      id: "challenge",
      label: "Extreme Challenge",
      subtitle: "Last one to leave the circle wins, 2020s",
      description:
        "over-saturated colour, dramatic light, wide-angle distortion, rapid editing, huge props and countdowns, game-show energy",
    },
    {
      id: "travel",
      label: "Cinematic Travel",
      subtitle: "Sunrise, drone, repeat, 2018+",
      description:
        "drone establishing shots, smooth gimbal tracking, golden hour in faraway places, speed ramps, magazine-grade colour",
    },
    {
      id: "vertical",
      label: "Short Form Vertical",
      subtitle: "Wait for it, 2020s+",
      description:
        "vertical 9:16 framing, a hook in the first frame, a cut every 2 to 3 seconds, centred faces, bold text overlays, phone-bright colour",
    },
    {
      id: "lofi",
      label: "Lo-Fi Aesthetic",
      subtitle: "Beats to write scenes to, 2018+",
      description:
        "warm analog grain, soft focus, rain on windows, cosy lamplit interiors, muted dusk palette, small loops of motion, slow nostalgic pacing",
    },
    {
      id: "documentary",
      label: "Documentary Style",
      subtitle: "Sit down, tell us everything, 2010s+",
      description:
        "sit-down interviews with shallow focus, observational cutaways, archive stills, lower-third graphics, measured voice-over",
    },
    {
      id: "foundfootage",
      label: "Horror Found Footage",
      subtitle: "Why is he still filming, 2010s+",
      description:
        "shaky handheld, night-vision green, doorbell and security-camera look, dropped frames, things at the edge of frame, sudden scares",
    },
    {
      id: "anime",
      label: "Anime-Influenced",
      subtitle: "Real people, drawn wind, 2020s",
      description:
        "low dynamic angles, speed lines, drifting petal particles, held dramatic poses, bright skies, exaggerated emotion in close-up",
    },
  ],
};

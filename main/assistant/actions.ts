import { lookPresets } from "../../common/looks/look-presets.ts";

const looksOf = (mode: string) =>
  lookPresets
    .filter((look) => look.contentMode === mode)
    .map((look) => look.id)
    .join(", ");

/** What the assistant can have done in the studio: the last line of an answer names it, with its arguments as JSON. */
export const actions: { name: string; takes: string; use: string }[] = [
  {
    name: "WRITE_SCRIPT",
    takes: '{"description": "a creative brief of 1 to 3 sentences, never the screenplay itself"}',
    use: "The filmmaker explicitly asks to write, adapt or convert something into a script. It replaces the whole script. Never for a dropped file without asking.",
  },
  {
    name: "APPEND_SCRIPT",
    takes: '{"description": "a brief of the new scenes"}',
    use: "Add to, continue or extend the script that is there.",
  },
  {
    name: "CLEAR_SCRIPT",
    takes: "{}",
    use: "Clear, erase, start over. Always after a confirmation, never followed at once by a new script.",
  },
  {
    name: "OPTIMIZE_SCRIPT",
    takes: "{}",
    use: "Kestrane Mode: the script is made visual for AI video. Dialogue and story never change.",
  },
  {
    name: "GENERATE_LOCATION",
    takes: '{"sceneNumber": 2}',
    use: "A picture of one scene's place. Ask when the scene is unclear.",
  },
  {
    name: "GENERATE_SCREEN_TESTS",
    takes: '{"sceneNumber": 2}',
    use: "Screen test, wardrobe shot, body shot or actor reference for a scene.",
  },
  {
    name: "GENERATE_OPENING_FRAME",
    takes: '{"sceneNumber": 2}',
    use: "Opening frame, first frame or key frame of a scene.",
  },
  {
    name: "RUN_DIRECTOR_PIPELINE",
    takes: '{"sceneNumber": 2}',
    use: "Film, shoot, render or direct one scene, after its cost was confirmed.",
  },
  {
    name: "CREATE_ACTOR",
    takes:
      '{"description": "age, gender, ethnicity, build, vibe", "castAs": "a character\'s name, optional"}',
    use: "A new actor from a description, cast in a role at once if one is named.",
  },
  {
    name: "CAST_CHARACTER",
    takes: '{"characterName": "MARA", "description": "whom to look for"}',
    use: "Cast a character from the user's own actors. Say so when nobody matches.",
  },
  {
    name: "SET_ASPECT_RATIO",
    takes: '{"aspectRatio": "16:9, 2.39:1, 4:3, 1:1 or 9:16"}',
    use: "Shooting format or delivery: widescreen and cinematic are 2.39:1, vertical and short video 9:16, standard and HD 16:9, square 1:1, classic television 4:3.",
  },
  {
    name: "NAVIGATE_TO_TAB",
    takes: '{"tab": "write, cast, render, direct, edit, compose or feedback"}',
    use: "Switch tabs: script is write, actors cast, pictures and lookbook render, shooting direct, timeline edit, music compose.",
  },
  {
    name: "SET_SCENE_DURATION",
    takes: '{"sceneNumber": 2, "durationSecs": 30}',
    use: "The filmmaker gives a scene's length. Minutes become seconds, between 5 and 120.",
  },
  {
    name: "LOCK_SCENE",
    takes: '{"sceneNumber": 2}',
    use: "Lock a scene: its place and its cast's looks are final.",
  },
  {
    name: "SET_DIRECTOR_NOTES",
    takes: '{"sceneNumber": 2, "notes": "the filmmaker\'s words, exactly"}',
    use: "Creative direction for one scene.",
  },
  {
    name: "RATE_TAKE",
    takes: '{"sceneNumber": 2, "takeNumber": 1, "rating": "green, yellow or red"}',
    use: "The filmmaker judges a take: green is a keeper, yellow usable, red for reference only.",
  },
  {
    name: "PREPARE_PRODUCTION",
    takes: "{}",
    use: "Bring the whole cast into the film's present look.",
  },
  {
    name: "ASSEMBLE_ROUGH_CUT",
    takes: "{}",
    use: "Lay the best take of every filmed scene on the timeline, in the order of the script.",
  },
  {
    name: "SET_STYLE",
    takes:
      '{"contentMode": "live-action or animation", "lookStyle": "a look\'s id", "lookStyleCustom": "free words on look and feel", "animationStyleId": "a preset\'s id, instead of lookStyle", "directingStyle": "rarely"}',
    use: `Any visual style, look, genre or aesthetic, after the style conversation unless the filmmaker is very specific. Always fill lookStyleCustom when there is specific direction. Looks for live action: ${looksOf("live-action")}. For animation: ${looksOf("animation")}.`,
  },
];

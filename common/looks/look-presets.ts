/*
 * Holds the looks that can be given to a whole film and finds one of them by its id. The array is
 * the single source: a map from id to preset is built from it once, when the module loads, and
 * lookups go through that map alone. Each preset carries one short text for people and one long
 * text for models, and belongs to one content mode. An id without a preset is an ordinary outcome,
 * answered with undefined rather than an error, so callers have to handle a film that has no
 * preset.
 */
import type { ContentMode } from "../project.ts";

/** A look that a whole film can have. */
export interface LookPreset {
  /** What the film's settings keep in `lookStyle`. */
  id: string;
  /**
   * Display text only, since the lookup never reads it. Rewording a name is harmless to
   * getLookPreset, while changing an id cuts off whatever still holds the old one. The two are not
   * interchangeable: "Fast Spectacle" is found under "fast-spectacle", and because the comparison
   * is exact, "Noir" with a capital finds nothing where "noir" does.
   */
  name: string;
  /**
   * Says which kind of film the look is meant for. A preset has exactly one mode, so a look that
   * should serve both would need two entries with different ids. getLookPreset does not compare it
   * with anything: asked for "anime", it returns the animation preset whatever mode the film has,
   * and a caller that cares must check this field on the result.
   */
  contentMode: ContentMode;
  /** For the film-maker who chooses. */
  summary: string;
  /** For the models that film it. */
  expandedDescription: string;
}

/** Live action's look when neither a look nor a personal style was chosen. */
export const defaultLookId = "cinematic";

/**
 * Eight live-action looks come first, then eight animated ones; lookups do not depend on that
 * order. Ids must be unique, and one entry must keep the id held in defaultLookId: that constant
 * is a plain string, so the compiler would not notice if "cinematic" were renamed here. Each
 * expandedDescription sets out light, colour, framing or texture and closes with what the look
 * excludes, such as "no 3D rendering" for "hand-drawn". A new entry should do the same, because
 * those exclusions keep neighbouring looks apart, as with "hand-drawn" and "3d-stylized".
 */
export const lookPresets: readonly LookPreset[] = [
  {
    id: "cinematic",
    name: "Cinematic",
    contentMode: "live-action",
    summary: "Rich, dramatic storytelling. Deep focus, motivated lighting.",
    expandedDescription:
      "Naturalistic drama shot on 35mm film — every light in the frame has a reason to be there: windows, lamps, dusk, a single practical in a dark room. Low key with deep, true blacks and soft falloff on faces; restrained, realistic colour with gentle warmth. Patient, character-focused compositions with depth behind the actors and fine organic grain. No stylisation, no filters, no video look, no digital sheen.",
  },
  {
    id: "horror",
    name: "Horror",
    contentMode: "live-action",
    summary: "Dread and suspense. Shadow-heavy, uncomfortable framing.",
    expandedDescription:
      "Cold, desaturated horror on 35mm film with a sickly blue-green cast — shadows crushed and underexposed until something could stand in them. Flat overcast daylight outside, humming fluorescent tubes inside; a palette drained of all warmth, skin pale and waxy. Static compositions held far too long, empty space beside the actor, doorways left open in the background. Fine grain, quiet dread, no gloss, no colourful light.",
  },
  {
    id: "western",
    name: "Western",
    contentMode: "live-action",
    summary: "Dust and wide skies. Sun-baked landscapes, moral weight.",
    expandedDescription:
      "Unromantic, weather-beaten western on 35mm film — golden-hour exteriors sinking into blue dusk, interiors lit only by lamplight and small windows. Desaturated earth tones: dust, leather, dry grass, sun-bleached timber. Wide, still frames in which the land dwarfs the figures, then long close-ups of lined faces under hat brims. Visible grain, wind and dust in the air, moral weight in every silence. No gloss, no postcard colours.",
  },
  {
    id: "fast-spectacle",
    name: "Fast Spectacle",
    contentMode: "live-action",
    summary: "High-energy action. Quick cuts, dynamic camera.",
    expandedDescription:
      "Kinetic, maximalist spectacle — whip-pans, crash zooms and match cuts that throw one shot into the next. Saturated colour that swings completely from world to world, hard accents of neon and sunlight, sparks and debris in the foreground. Restless handheld framing with sudden jumps of scale, from an eye to a skyline. Crisp digital capture with real texture on skin and metal, motion blur in every move. Never static, never muted, never tidy.",
  },
  {
    id: "documentary",
    name: "Documentary",
    contentMode: "live-action",
    summary: "Gritty realism. Handheld, natural light, raw.",
    expandedDescription:
      "Raw observational documentary that mixes its formats — worn camcorder tape, vertical phone video, broadcast news, security cameras in high corners. Available light only: blown highlights, hunting exposure, mixed white balance. Handheld and late to the action, reframing and refocusing while things happen, people half out of frame. Date stamps, interlacing lines and compression artefacts left in. Nothing staged, nothing lit, no film polish.",
  },
  {
    id: "noir",
    name: "Noir",
    contentMode: "live-action",
    summary: "Shadows and moral ambiguity. High contrast, venetian blinds.",
    expandedDescription:
      "Classic high-contrast black-and-white noir — hard chiaroscuro from a single key light, venetian-blind shadows striped across faces and walls. Dutch angles, low ceilings, mirrors and frosted glass; wet night streets, fog around the street lamps, cigarette smoke in the beam. Inky blacks and silver highlights with silver-gelatin grain. Everyone keeps a secret. Strictly monochrome: no colour anywhere, no soft modern fill light.",
  },
  {
    id: "sci-fi",
    name: "Sci-Fi",
    contentMode: "live-action",
    summary: "Future worlds. Neon, chrome, vast emptiness.",
    expandedDescription:
      "Neo-noir science fiction — rain-soaked neon, volumetric haze, and shafts of light cutting through smoke. Amber, cyan and magenta burn against deep blacks; wet asphalt, glass and chrome double every light. Massive architecture and vast empty halls make people small; slow, gliding camera moves and silhouettes against screens. Film grain present throughout, worn and lived-in surfaces. No clean white laboratories, no plastic digital sheen.",
  },
  {
    id: "drama",
    name: "Drama",
    contentMode: "live-action",
    summary: "Intimate human truth. Faces, silences, stillness.",
    expandedDescription:
      "Intimate naturalistic drama — the camera stays close and bound to the characters, breathing with them. Available and motivated light: morning windows, kitchen lamps, passing cars. Restrained but emotional colour, true skin tones, shallow focus that rests on eyes and hands while the room falls away. Patient takes that let silences play out, small gestures kept in frame. Fine film grain, no gloss, no beauty lighting, no showy camera moves.",
  },
  {
    id: "anime",
    name: "Anime",
    contentMode: "animation",
    summary: "Japanese animation. Speed lines, expressive eyes, iconic.",
    expandedDescription:
      "Hand-painted 2D anime — detailed, painterly gouache backgrounds with towering clouds and glowing windows behind cel-shaded characters drawn in clean, living line. Large expressive eyes, hair and cloth that move in the wind, held poses broken by bursts of speed lines. Clear flat colour with one hard shadow tone, warm rim light at sunset, drifting petals and dust. Drawn on paper, frame by frame: no 3D models, no photographic texture.",
  },
  {
    id: "hand-drawn",
    name: "Hand Drawn",
    contentMode: "animation",
    summary: "Classical cel animation. Fluid motion, visible artistry.",
    expandedDescription:
      "Traditional hand-drawn feature animation — painterly colour, dramatic shadow and glowing rim light, fluid motion with squash, stretch and follow-through. Hand-inked lines that swell and thin, characters with clear silhouettes and theatrical acting. Multiplane depth: painted foreground leaves, misty middle distance, luminous skies. A storybook atmosphere with the brush still visible. No computer-smooth surfaces, no 3D rendering.",
  },
  {
    id: "cgi",
    name: "CGI",
    contentMode: "animation",
    summary: "Photorealistic 3D. Rich materials, soft light, big-screen family animation.",
    expandedDescription:
      "Stylised, non-photoreal 3D animation — bold graphic forms and expressive proportions with surfaces that look painted rather than scanned. Cinematic lighting with warm keys, coloured bounce and soft haze; visible brushwork in textures, simplified foliage and skies. Lively acting with strong poses and snappy timing, a camera that moves like a real one. Rich, designed colour for every scene. Not rounded studio realism, no plastic skin.",
  },
  {
    id: "stop-motion",
    name: "Stop Motion",
    contentMode: "animation",
    summary: "Physical puppets. Tactile, warm, handmade feel.",
    expandedDescription:
      "Classic practical stop-motion — clay, cloth and wire armatures on hand-built miniature sets with painted skies. Thumbprints in the clay, slightly shifting fabric, the small jitter of hands between frames, stutter-frame motion on twos. Practical miniature lamps cast real shadows; shallow depth of field shows the true scale. Warm, tactile and a little imperfect. Vintage rather than modern and smooth: no digital interpolation, no CGI.",
  },
  {
    id: "pixel-art",
    name: "Pixel Art",
    contentMode: "animation",
    summary: "Retro game aesthetic. Clean pixels, limited palette.",
    expandedDescription:
      "Authentic 16-bit game pixel art — chunky, clearly countable pixels in a strictly limited palette, dithering for every gradient. Tile-based settings with parallax layers scrolling behind small, readable sprites; a few hand-placed frames for each movement. Bright highlights, dark outlines, glowing windows made of single pixels. Crisp square edges at every size: no anti-aliasing, no blur, no smooth scaling, no 3D lighting.",
  },
  {
    id: "watercolor",
    name: "Watercolor",
    contentMode: "animation",
    summary: "Painterly and soft. Ink bleed, impressionistic.",
    expandedDescription:
      "Watercolour in motion — translucent pigment blooming on textured cotton paper, wet edges feathering into one another, soft washes left to dry unevenly. Loose ink or pencil lines that break off and let the white of the paper speak. Visible brush strokes and paper grain that shimmer from frame to frame, light made by leaving colour out. Quiet, impressionistic, dreamlike. No hard outlines, no flat digital fills, no 3D shading.",
  },
  {
    id: "comic-book",
    name: "Comic Book",
    contentMode: "animation",
    summary: "Bold lines and halftones. Panel energy, pow.",
    expandedDescription:
      "Printed comic-book art brought to life — heavy black ink outlines of varying weight, halftone dots in every shadow, flat saturated primaries slightly out of register. Hard cel shading with solid blacks, action lines bursting from impacts, dramatic low angles and foreshortened fists. Poses that could each be a panel, held for a beat and snapped to the next. Newsprint texture over everything. No soft gradients, no photographic detail.",
  },
  {
    id: "3d-stylized",
    name: "3D Stylized",
    contentMode: "animation",
    summary: "Exaggerated 3D. Brush strokes over bold shapes, a painterly render.",
    expandedDescription:
      "Rotoscoped, stylised animation — lifelike human motion traced into illustration, so that every gesture is real and every surface is drawn. Flat graphic shading in a few tones over realistic form, linework that shifts and breathes from frame to frame, simplified painted backgrounds. Bold colour blocks, hard light shapes, faces reduced to what matters. Hovers between a photograph and a drawing. No smooth computer rendering, no cartoon proportions.",
  },
];

/**
 * Has to stand below the array, which is read as soon as this line runs. If two presets shared an
 * id, the later would silently replace the earlier: the array would still list both, but only the
 * last could be found. A Map is also stricter than a plain object used as a dictionary, where a
 * key like "toString" would hit an inherited member; here only ids that were put in are found. The
 * values are the array's own objects, not copies, so a change to a preset found here would show in
 * the catalog too.
 */
const lookPresetById = new Map(lookPresets.map((preset) => [preset.id, preset]));

/** Nothing for "custom", which stands for a look in the film-maker's own words. */
export function getLookPreset(id: string | null | undefined): LookPreset | undefined {
  // The map takes string keys, so null and undefined are first turned into a string that no preset
  // has as its id, and end as undefined like any unknown id. No default is applied: a missing id
  // does not become "cinematic", and a caller that wants that must pass defaultLookId itself. For
  // example, "noir" gives the black-and-white preset, while "custom" and null both give undefined.
  // Callers share the returned object and should treat it as read-only.
  return lookPresetById.get(id ?? "");
}

/** A style of drawn or built animation, after films and series that everybody has seen. */
export interface AnimationStyle {
  /** What a film keeps in `animationStyleId`. */
  id: string;
  label: string;
  /** A hint at what it was, and its years. */
  subtitleHint: string;
  description: string;
  technique: "hand-drawn" | "anime" | "3d-cgi" | "stop-motion" | "hybrid" | "tv-series";
  era?: "classic" | "renaissance" | "modern" | "ghibli" | "modern-anime" | "pioneer" | "golden";
}

/** By technique, and within it by age. */
export const animationStylePresets: readonly AnimationStyle[] = [
  {
    id: "enchanted-princess",
    label: "Enchanted Princess",
    subtitleHint: "Seven small housemates, 1937",
    description:
      "classic cel animation, soft watercolour backgrounds, gentle pastel palette, squash-and-stretch motion, deep painted forests, woodland animals, a storybook that opens on the first page",
    technique: "hand-drawn",
    era: "classic",
  },
  {
    id: "musical-fantasy",
    label: "Musical Fantasy",
    subtitleHint: "A sorcerer's borrowed hat, 1940",
    description:
      "classic cel animation moving to an orchestra, abstract shapes and dancing light, deep night blues and magenta, dissolving forms, theatrical silhouettes, mystical mountains and stars",
    technique: "hand-drawn",
    era: "classic",
  },
  {
    id: "fairy-godmother-ball",
    label: "Fairy Godmother Ball",
    subtitleHint: "Home before midnight, 1950",
    description:
      "elegant cel animation, powder blues and silver, sparkling magic trails, sweeping palace staircases, flat stylised backgrounds, graceful waltzing motion, romantic moonlight in the garden",
    technique: "hand-drawn",
    era: "classic",
  },
  {
    id: "jungle-groove",
    label: "Jungle Groove",
    subtitleHint: "The bare necessities of swing, 1967",
    description:
      "loose sketchy pencil lines left visible in the ink, lush painted jungle greens, warm golden light, swinging jazzy movement, expressive animal faces, relaxed comic timing, soft shadows",
    technique: "hand-drawn",
    era: "classic",
  },
  {
    id: "under-sea-kingdom",
    label: "Under the Sea Kingdom",
    subtitleHint: "A voice for two legs, 1989",
    description:
      "fluid hand-drawn animation under water, turquoise and coral palette, drifting hair and bubbles, shafts of sunlight from above, crowds of colourful fish, musical staging, romantic close-ups",
    technique: "hand-drawn",
    era: "renaissance",
  },
  {
    id: "enchanted-rose-castle",
    label: "Enchanted Rose Castle",
    subtitleHint: "Tea is served by the teapot, 1991",
    description:
      "rich hand-drawn animation, gothic castle in blue shadow against golden ballroom light, sweeping camera moves, ornate interiors, snow outside the windows, expressive faces, theatrical romance",
    technique: "hand-drawn",
    era: "renaissance",
  },
  {
    id: "savanna-circle-life",
    label: "Savanna Circle of Life",
    subtitleHint: "Everything the light touches, 1994",
    description:
      "majestic hand-drawn animals, burning orange sunrises, vast savanna panoramas, strong silhouettes, dust and heat haze, cold green shadows for the villains, ceremonial crowds, epic scale",
    technique: "hand-drawn",
    era: "renaissance",
  },
  {
    id: "arabian-night-magic",
    label: "Arabian Night Magic",
    subtitleHint: "Three wishes, some fine print, 1992",
    description:
      "curved calligraphic hand-drawn lines, desert blues and glowing gold, domed palaces and crowded bazaars, elastic shape-changing comedy, starry flights over the clouds, swirling magic smoke",
    technique: "hand-drawn",
    era: "renaissance",
  },
  {
    id: "ancient-china-warrior",
    label: "Ancient China Warrior",
    subtitleHint: "The best soldier is a daughter, 1998",
    description:
      "hand-drawn animation inspired by ink painting, empty space and misty mountains, restrained reds and greens, simple elegant shapes, swirling smoke and snow, vast armies, disciplined movement",
    technique: "hand-drawn",
    era: "renaissance",
  },
  {
    id: "bayou-jazz-princess",
    label: "Bayou Jazz Princess",
    subtitleHint: "Kiss the frog, mind the soup, 2009",
    description:
      "modern hand-drawn animation, jazz-age city glow, fireflies over a purple and green bayou, poster-like art deco numbers, warm lamplight, lively musical movement, lush painted swamp trees",
    technique: "hand-drawn",
    era: "modern",
  },
  {
    id: "watercolor-storybook",
    label: "Watercolor Storybook",
    subtitleHint: "Honey before adventure, 2011",
    description:
      "gentle hand-drawn characters on loose watercolour backgrounds, soft pencil outlines, white paper at the edges, warm honey and moss tones, printed words on the page, calm childlike staging",
    technique: "hand-drawn",
    era: "modern",
  },
  {
    id: "polynesian-ocean-quest",
    label: "Polynesian Ocean Quest",
    subtitleHint: "The sea picks its sailor, 2016",
    description:
      "ocean voyage in saturated turquoise and coral, carved and tattooed patterns that come alive by hand-drawn line, glowing night water, lush islands, big skies, wind in hair and sails, joyful energy",
    technique: "hand-drawn",
    era: "modern",
  },
  {
    id: "french-mime-whimsy",
    label: "French Mime Whimsy",
    subtitleHint: "Grandmother rides after him, 2003",
    description:
      "exaggerated caricature drawing, thin sketchy ink lines, sepia and faded green palette, crooked old-town streets, almost no dialogue, pantomime acting, dusty nostalgic light, deadpan humour",
    technique: "hand-drawn",
    era: "modern",
  },
  {
    id: "forest-spirit-princess",
    label: "Forest Spirit Princess",
    subtitleHint: "Raised by wolves, angry at iron, 1997",
    description:
      "hand-painted anime, ancient mossy forests in deep greens, spirits that glow in the dark, wind through grass, detailed natural backgrounds, sudden fierce action, quiet awe, earthy muted colour",
    technique: "anime",
    era: "ghibli",
  },
  {
    id: "bathhouse-spirit-world",
    label: "Bathhouse Spirit World",
    subtitleHint: "Don't eat the food, 2001",
    description:
      "hand-painted anime, ornate lantern-lit bathhouse, crimson and gold against night blue, crowds of strange spirits, steam and reflections on water, richly detailed interiors, dreamlike calm moments",
    technique: "anime",
    era: "ghibli",
  },
  {
    id: "moving-castle-clouds",
    label: "Moving Castle Clouds",
    subtitleHint: "Bacon on a fire demon, 2004",
    description:
      "hand-painted anime, towering white clouds over flower meadows, clanking patchwork machinery, old European towns, soft pastel skies, billowing coats and hair, warm hearth light, romantic wonder",
    technique: "anime",
    era: "ghibli",
  },
  {
    id: "totoro-forest-magic",
    label: "Gentle Forest Magic",
    subtitleHint: "The bus has fur, 1988",
    description:
      "hand-painted anime, lush summer countryside, huge camphor trees, soft rounded creatures, afternoon light through leaves, rain on an umbrella, simple rural interiors, gentle childlike pacing",
    technique: "anime",
    era: "ghibli",
  },
  {
    id: "fishing-village-sea",
    label: "Fishing Village by Sea",
    subtitleHint: "A goldfish makes up her mind, 2008",
    description:
      "soft crayon and pastel backgrounds, simple rounded characters, living waves with eyes and shoulders, a bright harbour village, primary colours, bubbling underwater light, playful innocent motion",
    technique: "anime",
    era: "ghibli",
  },
  {
    id: "neo-tokyo-cyberpunk",
    label: "Neo-Tokyo Cyberpunk",
    subtitleHint: "The red motorcycle slides, 1988",
    description:
      "neon-drenched future city at night, light trails of speeding motorcycles, detailed mechanical destruction, psychic energy effects, deep reds and teals, dense crowds, fluid full animation",
    technique: "anime",
    era: "modern-anime",
  },
  {
    id: "body-swap-comet",
    label: "Body Swap Comet",
    subtitleHint: "Who are you in the morning, 2016",
    description:
      "luminous modern anime, hyper-detailed city and mountain-lake backgrounds, glowing twilight skies, comet trails, lens flares and light rays, crisp clean line, romantic longing, quick montage",
    technique: "anime",
    era: "modern-anime",
  },
  {
    id: "ghost-shell-net",
    label: "Cyber Ghost Net",
    subtitleHint: "Is anybody in the machine, 1995",
    description:
      "cool cyberpunk anime, green-grey rainy megacity, reflective water and glass, optical camouflage, detailed cybernetic bodies, slow philosophical pauses, muted palette, precise mechanical motion",
    technique: "anime",
    era: "modern-anime",
  },
  {
    id: "demon-slayer-breath",
    label: "Demon Hunter Breath",
    subtitleHint: "Swords that draw water, 2019+",
    description:
      "period anime with thick calligraphic outlines, sword strokes trailing woodblock-style water and flame, patterned kimonos, moonlit forests and snow, saturated effects, explosive swirling camera moves",
    technique: "anime",
    era: "modern-anime",
  },
  {
    id: "cowboy-jazz-bounty",
    label: "Cowboy Jazz Bounty",
    subtitleHint: "See you somewhere in space, 1998",
    description:
      "late-90s cel anime, worn spaceships and dusty colonies, film noir shadow, muted blues and browns, cigarette smoke, loose cool movement to jazz, wide cinematic framing, melancholy city nights",
    technique: "anime",
    era: "modern-anime",
  },
  {
    id: "mecha-evangelion",
    label: "Mecha Apocalypse",
    subtitleHint: "Get in, boy, 1995",
    description:
      "giant organic robots against red skies and cross-shaped explosions, stark purple and green accents, empty summer city, power lines and cicadas, long still frames, abstract psychological montage",
    technique: "anime",
    era: "modern-anime",
  },
  {
    id: "living-toy-room",
    label: "Living Toy Room",
    subtitleHint: "They move when you leave, 1995",
    description:
      "early rounded CGI, bright primary colours, plastic toy textures with soft highlights, warm bedroom light, oversized furniture from a toy's height, tidy suburban house, cheerful comic acting",
    technique: "3d-cgi",
    era: "pioneer",
  },
  {
    id: "monster-scream-factory",
    label: "Monster Scream Factory",
    subtitleHint: "Behind the closet door, 2001",
    description:
      "early-2000s CGI, detailed blue and green fur, candy-coloured monsters, a clean factory of doors on rails, warm industrial light, rounded appealing shapes, slapstick chases, cosy sentiment",
    technique: "3d-cgi",
    era: "pioneer",
  },
  {
    id: "ocean-current-quest",
    label: "Ocean Current Quest",
    subtitleHint: "Just keep going, 2003",
    description:
      "underwater CGI, drifting particles and dancing caustic light, vivid coral reef colours, deep blue distance fading to black, translucent jellyfish, gentle floating camera, expressive fish faces",
    technique: "3d-cgi",
    era: "pioneer",
  },
  {
    id: "swamp-fairy-tale",
    label: "Swamp Fairy Tale",
    subtitleHint: "Layers, like an onion, 2001",
    description:
      "early-2000s CGI fairy tale, muddy swamp greens and storybook castles, caricatured humans, rough skin and cloth textures, sunny meadow light, irreverent comedy staging, pop-music energy",
    technique: "3d-cgi",
    era: "pioneer",
  },
  {
    id: "superhero-family",
    label: "Superhero Family",
    subtitleHint: "No capes, 2004",
    description:
      "mid-century modern CGI, angular stylised human bodies, retro-futurist lairs and jungle islands, bold red accents, clean graphic shapes, spy-film lighting, fast inventive action, dry family comedy",
    technique: "3d-cgi",
    era: "pioneer",
  },
  {
    id: "lonely-robot-earth",
    label: "Lonely Robot Earth",
    subtitleHint: "He kept the plant, 2008",
    description:
      "photographic CGI with a real camera's lens, shallow focus and flares, rusted brown city of compacted waste, sterile white spaceship, tiny expressive machine, near-silent storytelling, golden dust",
    technique: "3d-cgi",
    era: "golden",
  },
  {
    id: "balloon-house-flight",
    label: "Balloon House Flight",
    subtitleHint: "Adventure is out there, 2009",
    description:
      "simplified CGI shapes, square old man and round boy, thousands of saturated balloons against soft blue sky, misty table mountains, warm fading photographs, gentle light, bittersweet pacing",
    technique: "3d-cgi",
    era: "golden",
  },
  {
    id: "emotion-headquarters",
    label: "Emotion Headquarters",
    subtitleHint: "Five voices at one desk, 2015",
    description:
      "glowing CGI characters made of fizzing particles, each in one pure colour, a candy-bright control room in the mind, glass memory spheres, against a muted realistic outside world, elastic acting",
    technique: "3d-cgi",
    era: "golden",
  },
  {
    id: "day-dead-marigolds",
    label: "Day of Dead Marigolds",
    subtitleHint: "Remember the song, 2017",
    description:
      "luminous CGI, bridges of orange marigold petals, stacked towers of lights in purple night, painted skeletons, embroidered cloth and candle glow, guitars and fiesta crowds, warm family emotion",
    technique: "3d-cgi",
    era: "golden",
  },
  {
    id: "ice-kingdom-sisters",
    label: "Ice Kingdom Sisters",
    subtitleHint: "She stopped holding back, 2013",
    description:
      "sparkling CGI snow and ice, blue and violet palette with warm lantern accents, northern wooden architecture, flowing magic frost patterns, big-eyed characters, sweeping musical camera moves",
    technique: "3d-cgi",
    era: "golden",
  },
  {
    id: "dragon-viking-flight",
    label: "Dragon Viking Flight",
    subtitleHint: "Train, don't slay, 2010",
    description:
      "soaring CGI flight through clouds and sea stacks, firelit night battles, rugged northern island, natural live-action style lighting, leather and fur textures, cool blue mist, thrilling speed",
    technique: "3d-cgi",
    era: "golden",
  },
  {
    id: "spiderverse-comic-pop",
    label: "Multiverse Comic Pop",
    subtitleHint: "Anyone can wear the mask, 2018+",
    description:
      "CGI printed like a comic, halftone dots and offset colour, drawn ink lines on 3D faces, stepped frame rate, graffiti colours, caption boxes and sound words, glitching shapes, kinetic city swings",
    technique: "3d-cgi",
    era: "modern",
  },
  {
    id: "cat-boot-fairytale",
    label: "Cat Boot Fairytale",
    subtitleHint: "Eight lives down, 2022",
    description:
      "painterly CGI with visible brush strokes, storybook colours, stepped frame rate in fights, bold graphic action poses, glowing wishing-star light, ornate costumes, fairy-tale villages, sharp comedy",
    technique: "3d-cgi",
    era: "modern",
  },
  {
    id: "turning-red-panda",
    label: "Red Panda Teen",
    subtitleHint: "Poof, and thirteen, 2022",
    description:
      "chunky pastel CGI, early-2000s city of pinks and mint greens, anime-style expressions with sparkling eyes, soft fluffy red fur, simplified rounded shapes, snappy pose-to-pose acting, warm humour",
    technique: "3d-cgi",
    era: "modern",
  },
  {
    id: "elemental-city",
    label: "Elemental City",
    subtitleHint: "Opposites steam, 2023",
    description:
      "CGI characters of living flame, water, cloud and earth, translucent bodies that flicker and ripple, a glassy city of canals, warm orange against cool blue, soft illustrated outlines, tender romance",
    technique: "3d-cgi",
    era: "modern",
  },
  {
    id: "robot-wilderness",
    label: "Robot Wilderness",
    subtitleHint: "Mother by malfunction, 2024",
    description:
      "CGI painted like a forest study, loose brushwork leaves and fur, wild island seasons, glowing dawn mist, a scuffed round robot among animals, natural light, wide quiet landscapes, deep feeling",
    technique: "3d-cgi",
    era: "modern",
  },
  {
    id: "clay-escape-caper",
    label: "Clay Escape Caper",
    subtitleHint: "Hens dig a tunnel, 2000",
    description:
      "British clay animation, muddy farmyard browns and greens, thumbprints and handmade texture in every frame, wide toothy mouths, miniature wooden sets, moonlit escapes, precise physical comedy",
    technique: "stop-motion",
  },
  {
    id: "halloween-pumpkin-king",
    label: "Halloween Pumpkin King",
    subtitleHint: "Two holidays, one skeleton, 1993",
    description:
      "gothic stop-motion, spindly long-limbed puppets, crooked hills and spiral shapes, black and white with orange and sickly green light, expressionist shadows, etched textures, macabre musical charm",
    technique: "stop-motion",
  },
  {
    id: "coraline-button-eyes",
    label: "Button Eyes Otherworld",
    subtitleHint: "The other mother cooks better, 2009",
    description:
      "detailed stop-motion puppets with knitted clothes, a dull grey real world against a saturated dreamlike other one, glowing garden at night, needle and thread details, uncanny smiles, creeping dread",
    technique: "stop-motion",
  },
  {
    id: "fox-fantastic-caper",
    label: "Fox Fantastic Caper",
    subtitleHint: "Three mean farmers, 2009",
    description:
      "autumn-coloured stop-motion, real fur that ruffles between frames, corduroy suits, flat symmetrical compositions, cross-section burrows, mustard and orange palette, quick sideways moves, deadpan talk",
    technique: "stop-motion",
  },
  {
    id: "dog-isle-japan",
    label: "Dog Isle Japan",
    subtitleHint: "A boy looks for his best friend, 2018",
    description:
      "stop-motion on a trash island, matted fur puppets, grey and ochre heaps with red accents, perfectly centred framing, woodblock-style inserts, cotton-wool dust fights, drumming rhythm, dry humour",
    technique: "stop-motion",
  },
  {
    id: "missing-link-sasquatch",
    label: "Missing Link Sasquatch",
    subtitleHint: "A polite letter from a legend, 2019",
    description:
      "lavish stop-motion adventure, smooth replaceable faces, Victorian tweed and brass, misty pine forests and icy peaks, rich jewel colours, sweeping miniature landscapes, genteel slapstick, warm light",
    technique: "stop-motion",
  },
  {
    id: "rabbit-toon-town",
    label: "Rabbit Toon Town",
    subtitleHint: "Framed, and he talks fast, 1988",
    description:
      "hand-drawn cartoon characters with real light and shadow on them inside 1940s live action, film-noir offices, rubbery slapstick, real props held by drawn hands, bright ink colours against brown suits",
    technique: "hybrid",
  },
  {
    id: "paperman-blend",
    label: "Ink and Paper Romance",
    subtitleHint: "A gust on the platform, 2012",
    description:
      "black-and-white blend of 3D motion and hand-drawn line, soft pencil edges that move with the faces, 1940s city streets, one red accent, drifting paper, silvery morning light, wordless romance",
    technique: "hybrid",
  },
  {
    id: "rotoscope-dream",
    label: "Rotoscope Dream",
    subtitleHint: "Is he still asleep, 2001",
    description:
      "live action painted over frame by frame, wobbling outlines, floating backgrounds that drift apart, flat shifting colour patches, ordinary rooms made strange, talking heads, a lucid dreamlike mood",
    technique: "hybrid",
  },
  {
    id: "lego-brick-world",
    label: "Toy Brick World",
    subtitleHint: "Everything is assembled, 2014",
    description:
      "a world built entirely of plastic toy bricks, fingerprints and scratches on glossy surfaces, stop-motion style stepped movement, brick-built smoke and water, saturated colours, tiny scale, rapid gags",
    technique: "hybrid",
  },
  {
    id: "sketch-3d-blend",
    label: "Sketch vs 3D Blend",
    subtitleHint: "The pencil argues back, 2010s",
    description:
      "rough pencil sketches sharing the frame with finished 3D, construction lines left visible, paper texture meeting polished surfaces, characters crossing between the two, playful contrast, limited colour",
    technique: "hybrid",
  },
  {
    id: "saturday-morning-toon",
    label: "Saturday Morning Toon",
    subtitleHint: "Meddling kids and a van, 1969-80s",
    description:
      "limited television cel animation, flat bright colours, painted spooky backgrounds that repeat in chases, thick simple outlines, walk cycles, mouth-only dialogue, groovy 70s clothes, cheerful mystery",
    technique: "tv-series",
  },
  {
    id: "primetime-adult-toon",
    label: "Primetime Adult Toon",
    subtitleHint: "The sofa is never free, 1989+",
    description:
      "flat prime-time cartoon, bright skin tones and simple overbite faces, clean even outlines, suburban living rooms, straight-on staging, quick cutaway gags, clear daylight colours, satirical tone",
    technique: "tv-series",
  },
  {
    id: "crude-south-park",
    label: "Crude Paper Cut",
    subtitleHint: "Small town, big mouths, 1997+",
    description:
      "crude paper cut-out look, simple geometric children in winter coats, jerky hopping movement, flat construction-paper textures, snowy mountain town, straight frontal framing, deadpan outrageous satire",
    technique: "tv-series",
  },
  {
    id: "adult-swim-surreal",
    label: "Late Night Surreal",
    subtitleHint: "Wrong turn at two in the morning, 2000s",
    description:
      "surreal late-night cartoon, thin wobbly lines, acid greens and purples, grotesque alien creatures, melting physics, sudden cosmic backgrounds, abrupt cuts, awkward pauses, dark absurd humour",
    technique: "tv-series",
  },
  {
    id: "anime-series-action",
    label: "Anime Series Action",
    subtitleHint: "Three episodes of powering up, 1990s",
    description:
      "action anime series, spiky hair and glowing auras, speed lines over flat colour, rocky battlefields, energy beams, dramatic freeze frames, extreme close-ups of eyes, held poses, rising intensity",
    technique: "tv-series",
  },
  {
    id: "modern-series-lush",
    label: "Modern Series Lush",
    subtitleHint: "Magic, after school, 2020s",
    description:
      "lush modern television animation, soft gradients and painted backgrounds, rounded expressive characters, glowing magical accents, purple dusk palettes, cinematic wides, anime-influenced action, warmth",
    technique: "tv-series",
  },
  {
    id: "geometric-adventure",
    label: "Geometric Adventure",
    subtitleHint: "A boy, a dog, a candy kingdom, 2010s",
    description:
      "simple geometric characters with dot eyes and noodle arms, pastel candy landscapes, clean thin outlines, flat colour, strange wide horizons, gentle surreal humour, sudden melancholy, playful motion",
    technique: "tv-series",
  },
  {
    id: "preschool-gentle",
    label: "Preschool Gentle",
    subtitleHint: "Bedtime after one more game, 2018+",
    description:
      "soft watercolour-style backgrounds, gentle warm colours, simple expressive characters with thick friendly outlines, sunny family home and garden, imaginative play, calm pacing, cosy even light",
    technique: "tv-series",
  },
];

export function getAnimationStylePreset(id: string | null | undefined): AnimationStyle | undefined {
  return animationStylePresets.find((style) => style.id === id);
}

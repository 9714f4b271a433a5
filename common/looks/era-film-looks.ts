import type { KnownLook } from "./style-entries.ts";

/** Looks of feature films by decade, under nicknames. The ids are what stored films hold. */
export const eraFilmLooks: Record<"2020s" | "2010s" | "2000s" | "90s" | "80s" | "70s", readonly KnownLook[]> =
  {
    "2020s": [
      {
        id: "dune",
        label: "Desert Epic Messiah",
        subtitle: "Whispers in the spice wind, 2021",
        description:
          "vast desert vistas, amber and teal grade, slow deliberate pacing, huge wide shots with tiny figures, sand and light particles in the air",
      },
      {
        id: "eeaao",
        label: "Multiverse Madness",
        subtitle: "Taxes, googly eyes and infinity, 2022",
        description:
          "frenetic editing, genre-hopping styles within one scene, maximalist colour, practical tricks, absurd humour carrying deep emotion",
      },
      {
        id: "barbie",
        label: "Pastel Nostalgia Doll",
        subtitle: "Life in plastic, with questions, 2023",
        description:
          "hyper-saturated pinks and pastels, symmetrical production design, glossy plastic surfaces, painted skies, bright shadowless light",
      },
      {
        id: "atomic",
        label: "Atomic Age Thriller",
        subtitle: "A physicist and his conscience, 2023",
        description:
          "large-format black and white mixed with colour, non-linear time, extreme close-ups in dialogue, 65 mm grain, rumbling tension",
      },
      {
        id: "killers",
        label: "Southern Gothic Revenge",
        subtitle: "Old debts under a hot sun, 2024",
        description:
          "operatic violence, rich saturated colour, wide landscapes, long sharp dialogue scenes, theatrical framing with deep staging",
      },
    ],
    "2010s": [
      {
        id: "1917",
        label: "One-Shot War",
        subtitle: "A message that must arrive, 2019",
        description:
          "one apparently continuous take, natural overcast light, mud and grit, gliding steadicam through trenches, no visible cuts",
      },
      {
        id: "br2049",
        label: "Neon Noir Sequel",
        subtitle: "Do androids remember snow, 2017",
        description:
          "massive desolate scale, orange dust and teal fog, silhouettes against glowing haze, hard side light, brutalist architecture",
      },
      {
        id: "martian",
        label: "Space Survival Solo",
        subtitle: "Potatoes, far from home, 2015",
        description:
          "a lone survivor, harsh white planetary light on red dust, handheld inside the habitat against epic wides outside, video logs",
      },
      {
        id: "whiplash",
        label: "Drumming Intensity",
        subtitle: "Not quite his tempo, 2014",
        description:
          "tight close-ups on hands, sweat and faces, amber club light, rapid rhythmic editing in performance, psychological tension",
      },
      {
        id: "boyhood",
        label: "Childhood 12 Years",
        subtitle: "He grows up while you watch, 2014",
        description:
          "naturalistic light, documentary feel, time passing through small changes of hair and rooms, warm nostalgic palette, quiet scenes",
      },
      {
        id: "gravity",
        label: "Zero-G Adrift",
        subtitle: "A long way down to breathe, 2013",
        description:
          "long unbroken weightless shots, the Earth as a glowing backdrop, spinning debris, breath inside the helmet, the silence of space",
      },
      {
        id: "inception",
        label: "Dream Heist Layers",
        subtitle: "The top keeps spinning, 2010",
        description:
          "nested layers of reality, a city folding on itself, clean modern architecture, geometric compositions, slow motion against fast",
      },
      {
        id: "blackswan",
        label: "Psycho Ballet",
        subtitle: "Perfection grows feathers, 2010",
        description:
          "handheld close behind the protagonist, mirrors and doubles, grainy pale palette, body horror meets high art, paranoid framing",
      },
    ],
    "2000s": [
      {
        id: "darkknight",
        label: "Gritty City Knight",
        subtitle: "Why so much rain and glass, 2008",
        description:
          "large-format urban nights, practical stunts at street level, desaturated blue-grey, towering glass, grounded superhero realism",
      },
      {
        id: "blood",
        label: "Oil Blood Western",
        subtitle: "Somebody drinks the milkshake, 2007",
        description:
          "stark desert, long near-silent takes, early 1900s America, oil derricks and fire against the sky, dissonant stillness, hard sun",
      },
      {
        id: "nocountry",
        label: "Cartel Border Noir",
        subtitle: "Call it, friend, 2007",
        description:
          "flat West Texas country, natural light, methodical villain pacing, motel rooms, long silence broken by sudden violence",
      },
      {
        id: "departed",
        label: "Double Life Undercover",
        subtitle: "Two rats, one phone, 2006",
        description:
          "gritty city streets, handheld urgency, parallel editing between two lives, cold daylight and dim bars, classic-rock momentum",
      },
      {
        id: "lotr",
        label: "Fantasy Quest Epic",
        subtitle: "A very long walk with jewellery, 2001-2003",
        description:
          "sweeping landscapes, massive battles, warm homely realms against cold dark ones, practical creatures and miniatures, heroic wides",
      },
      {
        id: "memento",
        label: "Mind Puzzle Amnesia",
        subtitle: "Remember to read the tattoos, 2000",
        description:
          "reverse chronology, instant-photo look, noir light in plain daylight rooms, blue-tinted mystery, anonymous motel rooms",
      },
    ],
    "90s": [
      {
        id: "ryan",
        label: "WWII Unflinching",
        subtitle: "Eight men for one, 1998",
        description:
          "desaturated combat-footage look, handheld chaos, staccato shutter, dirt and water on the lens, practical pyrotechnics",
      },
      {
        id: "jurassic",
        label: "Dinosaur Wonder",
        subtitle: "Ripples in a glass of water, 1993",
        description:
          "awe turning into terror, lush tropical greens, rain and headlights, animatronics mixed with CGI, children in deadly peril",
      },
      {
        id: "pulp",
        label: "LA Neo-Noir Threads",
        subtitle: "Burgers, briefcase, wristwatch, 1994",
        description:
          "non-linear stories, pop-culture talk in diners and cars, saturated sunlit colour, sudden violence, wide-angle close-ups",
      },
      {
        id: "suspects",
        label: "Underworld Suspects",
        subtitle: "And like that, he is gone, 1995",
        description:
          "noir interrogation room, unreliable flashbacks, grimy dock warehouses, twist-driven structure, rainy nights, smoke and sodium light",
      },
      {
        id: "shawshank",
        label: "Boxing Redemption",
        subtitle: "A small hammer and much patience, 1994",
        description:
          "warm golden light in a prison yard, green institutional corridors, measured narration, hope breaking through darkness",
      },
      {
        id: "matrix",
        label: "Hackers Greencode",
        subtitle: "Red pill, long coat, 1999",
        description:
          "green-tinted digital world, slow-motion bullet time, leather and sunglasses, sterile offices, rain of code, cyberpunk noir",
      },
    ],
    "80s": [
      {
        id: "et",
        label: "Summer Adventure Boy",
        subtitle: "Somebody wants to phone, 1982",
        description:
          "suburban Americana, golden magic hour, kids on bikes, lens flares, torch beams in mist, backlit silhouettes, low child's-eye angles",
      },
      {
        id: "bttf",
        label: "Time Travel Sports Car",
        subtitle: "Eighty-eight miles an hour, 1985",
        description:
          "1950s design against 1980s design, neon-lit parking lots at night, fire trails, fish-out-of-water comedy, a warm glow over town",
      },
      {
        id: "empire",
        label: "Space Opera Empire",
        subtitle: "Family news at the worst moment, 1980",
        description:
          "ice-planet whites, murky swamp greens, cloud-city pastels, carbon-blue shadow, practical puppetry and models, mythic staging",
      },
      {
        id: "predator",
        label: "Jungle Commando",
        subtitle: "If it bleeds, 1987",
        description:
          "sweaty jungle by day, blue-black nights, infrared creature vision, heat shimmer and mud, muscular low angles, dense foliage",
      },
      {
        id: "breakfast",
        label: "Teen Detention Club",
        subtitle: "Saturday, seven in the morning, 1985",
        description:
          "one school library, five archetypes, 80s teen fashion, soft overhead daylight, confessional dialogue in a circle on the floor",
      },
      {
        id: "thing",
        label: "Synth Horror Fog",
        subtitle: "Nobody trusts the dog, 1982",
        description:
          "isolated polar station, practical creature effects, paranoia among tired men, cold blue light, flares and snow, pulsing synth mood",
      },
      {
        id: "raiders",
        label: "Fedora Temple Raider",
        subtitle: "It belongs in a museum, 1981",
        description:
          "golden adventure-serial look, amber desert and wet jungle, practical stunts, torchlit temples, hard shadows, 1930s detail",
      },
      {
        id: "bladerunner",
        label: "Neon Rain Dystopia",
        subtitle: "Moments lost like tears, 1982",
        description:
          "perpetual rain and neon, crowded vertical cityscapes, smoke and haze in shafts of light, synth atmosphere, retrofuturism",
      },
    ],
    "70s": [
      {
        id: "starwars",
        label: "Space Opera Original",
        subtitle: "A farm boy and two suns, 1977",
        description:
          "lived-in science fiction, desert warmth against a cold space station, practical models and worn metal, classic wipes between scenes",
      },
      {
        id: "godfather",
        label: "Mafia Family Saga",
        subtitle: "An offer at a wedding, 1972",
        description:
          "dark interiors, amber lamplight drawing faces out of shadow, hidden eyes, formal compositions, slow pacing, autumnal browns",
      },
      {
        id: "apocalypse",
        label: "Vietnam River Madness",
        subtitle: "Upriver, into the dark, 1979",
        description:
          "jungle river journey, psychedelic coloured light, smoke and napalm on the horizon, faces half in darkness, painterly compositions",
      },
      {
        id: "jaws",
        label: "Summer Shark Terror",
        subtitle: "They need a bigger boat, 1975",
        description:
          "sunny beach-town summer, underwater point-of-view shots, a camera at the waterline, ordinary people in danger, patient suspense",
      },
      {
        id: "taxi",
        label: "Taxi Night Isolation",
        subtitle: "Talking to the mirror, 1976",
        description:
          "rain-slicked city nights, neon smeared on wet asphalt and windscreens, handheld following a loner, steam rising from the street",
      },
    ],
  };

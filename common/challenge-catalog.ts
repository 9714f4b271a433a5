import type { ChallengeRecord } from "./challenges.ts";

const always = () => true;

export const challengeCatalog: readonly ChallengeRecord[] = [
  {
    id: "challenge-first-film",
    challengeNumber: 1,
    title: "Film a Simple Scene",
    tagline: "One memory. Two clicks. A film.",
    difficulty: "⭐",
    points: 250,
    requiresInOrder: true,
    acceptanceBody: `Think of a moment you still see when you close your eyes. A kitchen at night, a goodbye on a platform, the first snow. Today it becomes a scene.

1. Open ✨ Write It For Me at the top of the Write tab.

2. Describe the moment in a sentence or two, and have it written.
   Who was there, where was it, what was said?

3. Press Render Scene beside the new scene heading.
   The camera rolls by itself. Give it a few minutes.

Then sit back and watch your memory on the screen.`,
    steps: [
      {
        stepNumber: 1,
        label: "Write your scene with ✨ Write It For Me",
        event: "script_written_via_ad",
        condition: always,
      },
      {
        stepNumber: 2,
        label: "Click Render Scene next to your scene heading — and watch it",
        event: "video_render_complete",
        condition: ({ success }) => success === true,
      },
    ],
  },
  {
    id: "challenge-1",
    challengeNumber: 2,
    title: "Film Your First Scene",
    tagline: "Write it. Style it. Cast it. Shoot it.",
    difficulty: "⭐",
    points: 500,
    requiresInOrder: true,
    acceptanceBody: `Every film goes the same way, from the first line on the page to the first take on the monitor. This time you walk all of it yourself.

Write a short scene, give it a style and a face, find it a place, and call action.

Keep it small. One room and two people are plenty.`,
    steps: [
      {
        stepNumber: 1,
        label: "Add a scene heading (INT. or EXT.)",
        event: "screenplay_element_added",
        condition: ({ type }) => type === "scene_heading",
      },
      {
        stepNumber: 2,
        label: "Add a general description",
        event: "screenplay_element_added",
        condition: ({ type }) => type === "general" || type === "action",
      },
      {
        stepNumber: 3,
        label: "Add a character and dialogue",
        event: "screenplay_element_added",
        condition: ({ type }) => type === "character_and_dialogue",
      },
      {
        stepNumber: 4,
        label: "Choose your production style",
        event: "production_style_set",
        condition: always,
      },
      {
        stepNumber: 5,
        label: "Cast an actor to a role",
        event: "actor_assigned_to_role",
        condition: always,
      },
      {
        stepNumber: 6,
        label: "Generate a location in Worlds",
        event: "image_render_complete",
        condition: ({ model }) => model === "worlds",
      },
      {
        stepNumber: 7,
        label: "Drag the location into your scene",
        event: "location_dragged_to_scene",
        condition: always,
      },
      {
        stepNumber: 8,
        label: "Drag your scene into the monitor",
        event: "scene_dragged_to_monitor",
        condition: always,
      },
      {
        stepNumber: 9,
        label: "Render completes successfully",
        event: "video_render_complete",
        condition: ({ success }) => success === true,
      },
    ],
  },
  {
    id: "challenge-2",
    challengeNumber: 3,
    title: "Build Your First Character",
    tagline: "Your cast. Your vision. Your film.",
    difficulty: "⭐⭐",
    points: 500,
    requiresInOrder: false,
    acceptanceBody: `A face the audience remembers is half the film. Invent somebody who does not exist yet, and keep them in your cast.

1. Go to the Create tab and add a new character in the left panel.

2. Give them a name, and paint their look in WORLDS mode.
   Clothes and light tell as much as a face.

3. Drag the render you like best into their slot, and save them to your cast.

Nobody in mind? Try one of these:

🕵️ A detective who has not slept since Tuesday

👵 A grandmother who once robbed trains

🤖 A robot on its first day as a waiter

🎻 A violinist who has lost her hearing

From now on they are yours, in every film you make.`,
    steps: [
      {
        stepNumber: 1,
        label: "Go to the Create tab",
        event: "tab_changed",
        condition: ({ tab }) => tab === "create",
      },
      {
        stepNumber: 2,
        label: "Create a new character in the left panel",
        event: "character_created_in_panel",
        condition: ({ hasName }) => hasName === true,
      },
      {
        stepNumber: 3,
        label: "Generate their look in WORLDS mode",
        event: "image_render_complete",
        condition: ({ mode }) => mode === "worlds",
      },
      {
        stepNumber: 4,
        label: "Drag a render into their character slot",
        event: "render_dragged_to_character_slot",
        condition: ({ characterId }) => Boolean(characterId),
      },
      {
        stepNumber: 5,
        label: "Character saved to cast library",
        event: "actor_saved_to_library",
        condition: ({ fromCreateTab }) => fromCreateTab === true,
      },
    ],
  },
  {
    id: "challenge-3",
    challengeNumber: 4,
    title: "Write and Film a Scene",
    tagline: "One sentence. One scene. One film.",
    difficulty: "⭐⭐⭐",
    points: 500,
    requiresInOrder: true,
    acceptanceBody: `In Quillo Zurere you never face the empty page alone. Your Assistant Director turns one good sentence into a scene that is ready to shoot.

1. Open the Assistant Director and describe your scene.
   Say who wants what, and what stands in their way.

2. Watch it being written into the Write tab.

3. Go to the Direct tab and film it.

Nothing to say yet? Begin with one of these:

🌧️ Two strangers share the last umbrella of the city

🚀 The pilot finds a stowaway who claims to be her son

🍝 A family dinner at which everybody knows but the father

🗝️ A key arrives by post, with no letter and no lock

One sentence is all it takes.`,
    steps: [
      { stepNumber: 1, label: "Open the Assistant Director", event: "ad_opened", condition: always },
      {
        stepNumber: 2,
        label: "Describe a scene (send your message)",
        event: "ad_message_sent",
        condition: ({ messageLength }) => Number(messageLength ?? 0) >= 20,
      },
      {
        stepNumber: 3,
        label: "Script writes into the Write tab",
        event: "script_written_via_ad",
        condition: always,
      },
      {
        stepNumber: 4,
        label: "Go to the Direct tab",
        event: "tab_changed",
        condition: ({ tab }) => tab === "direct",
      },
      {
        stepNumber: 5,
        label: "Render completes successfully",
        event: "video_render_complete",
        condition: ({ success }) => success === true,
      },
    ],
  },
  {
    id: "challenge-4",
    challengeNumber: 5,
    title: "Set Your Look",
    tagline: "Every great film has a visual identity. So does yours.",
    difficulty: "⭐⭐⭐",
    points: 500,
    requiresInOrder: false,
    acceptanceBody: `Turn the sound off, and a great film is still recognised in a second. Find the look that makes yours that kind of film.

1. Go to the Direct tab and open the production style in the left panel.

2. Choose how your film is directed or drawn.

3. Drag a picture you love into the lookbook.
   A painting, a photograph, a frame you made yourself.

4. Render a scene, and see it in your own style.

Once the look is set, every scene follows it.`,
    steps: [
      {
        stepNumber: 1,
        label: "Go to the Direct tab",
        event: "tab_changed",
        condition: ({ tab }) => tab === "direct",
      },
      {
        stepNumber: 2,
        label: "Open the production style left panel",
        event: "left_panel_opened",
        condition: always,
      },
      {
        stepNumber: 3,
        label: "Set a directing or animation style",
        event: "production_style_set",
        condition: ({ styleValue }) => Boolean(styleValue),
      },
      {
        stepNumber: 4,
        label: "Drag a reference image into the lookbook",
        event: "reference_image_dragged_to_lookbook",
        condition: always,
      },
      {
        stepNumber: 5,
        label: "Render completes with style applied",
        event: "video_render_complete",
        condition: ({ success, hasProductionStyle }) => success === true && hasProductionStyle === true,
      },
    ],
  },
  {
    id: "challenge-5",
    challengeNumber: 6,
    title: "The Loop",
    tagline: "Your renders are raw material. Use them.",
    difficulty: "⭐⭐⭐⭐",
    points: 500,
    requiresInOrder: true,
    acceptanceBody: `A take is never only a take. Somewhere in it is the frame from which the next shot begins.

1. Go to the Direct tab and find a take you like.

2. Stop at its best moment, and grab the still from the monitor.
   Look for a clear face and an open space.

3. Give that still to Pickup Shot, and say what happens next.

4. Watch the new shot continue the old one.

Do it again, and you are no longer collecting shots. You are building a film.`,
    steps: [
      {
        stepNumber: 1,
        label: "Go to the Direct tab",
        event: "tab_changed",
        condition: ({ tab }) => tab === "direct",
      },
      {
        stepNumber: 2,
        label: "Find a rendered take",
        event: "take_previewed_in_edit",
        condition: always,
      },
      {
        stepNumber: 3,
        label: "Grab a still frame from the monitor",
        event: "still_frame_extracted",
        condition: ({ source }) => source === "direct_tab",
      },
      {
        stepNumber: 4,
        label: "Upload that still to Pickup Shot",
        event: "pickup_reference_uploaded",
        condition: ({ source }) => source === "extracted_still",
      },
      {
        stepNumber: 5,
        label: "Pickup Shot render completes",
        event: "pickup_render_complete",
        condition: ({ success }) => success === true,
      },
    ],
  },
];

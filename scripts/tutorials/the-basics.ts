/*
 * Directs a tutorial film by driving a test studio through writing, casting and rendering while
 * the camera records. The texts and actors are fixed here and handed over as replies, each before
 * the click that needs it. One actor is dragged without being created on film, so prepareActors
 * has to run first. Captions and goTo only set movements going; film time passes in hold and in
 * the camera methods that call it.
 */
import { drag } from "../../test/drag.ts";
import type { TestStudio } from "../../test/studio.ts";
import type { Camera } from "./camera.ts";

const idea = "Mara waits for the last ferry. Jon begs her to stay.";

const scene: [string, string][] = [
  ["scene-heading", "EXT. HARBOUR - DUSK"],
  ["action", "Rain. MARA waits with her suitcase."],
  ["character", "JON"],
  ["dialogue", "Don't get on that boat."],
  ["character", "MARA"],
  ["dialogue", "Give me one reason."],
  ["character", "JON"],
  ["dialogue", "I fixed the light."],
];

/** What the stand-in for the casting writer answers next. */
const person = (name: string, age: number, gender: string, rest: object) => ({
  ...{ name, age, gender, ethnicity: "White", build: "Slim", height: `5'9"`, weight: "140 lbs" },
  ...{ skinTone: "fair", distinguishingFeatures: "freckles across the nose" },
  ...{ influences: "Repertory theatre and long silences" },
  description: `${name} says little and means all of it.`,
  voiceDescription: "A warm, slightly hoarse voice with careful consonants.",
  ...rest,
});

const ilse = person("Ilse Marrow", 32, "female", {
  hairColor: "auburn",
  hairStyle: "long",
  eyeColor: "green",
});
const tobin = person("Tobin Harrack", 38, "male", {
  hairColor: "black",
  hairStyle: "short",
  eyeColor: "brown",
});

export async function filmTheBasics(studio: TestStudio, camera: Camera): Promise<void> {
  const { page, say, hold, goTo, click } = camera;
  await camera.begin("The Basics", "From an idea\nto your first take");
  say("WRITE", "It begins\nwith an idea");
  await hold(0.8);

  await click("Write it for me");
  await goTo("[aria-label='Your idea']", { width: 430, height: 420, side: "left" });
  say("WRITE", "Say what happens\nin your scene");
  await hold(1.1);
  // Types into whatever has the focus, so the cursor must already be in the idea field.
  await camera.type(idea);
  await hold(0.6);
  const lines = scene.map(([type, text]) => ({ type, text }));
  await studio.reply("write-screenplay", JSON.stringify(lines));
  // Until the camera is ready.
  await studio.switch({ kind: "slow", endpoint: "write-screenplay", seconds: 6 });
  // The part given here counts only if the button isn't fully in view yet.
  await click("Write it", { width: 430, height: 420, side: "right" });
  await page.waitForSelector("dialog[open]", { hidden: true });
  say("WRITE", "The studio writes\nthe script");
  await camera.hidePointer();
  await goTo(".scene-heading", { width: 500, side: "left" });
  // Films the part that goTo has just chosen, at double speed: six real seconds become three. Each
  // round asks before it takes its picture, so the last one shows the finished script.
  await camera.watch(async () => !(await page.$("::-p-text(Writing it out…)")), 2);
  await hold(1.5);

  say("CAST", "Now find somebody\nto play it");
  await click("CAST", { width: 560 });
  await click("Actors");
  await click("+ Create Actor");
  say("CAST", "Describe your actor,\nor be surprised");
  await goTo("Random", { width: 340, height: 420 });
  await hold(2.6);
  await studio.reply("google", ilse);
  await click("Random");
  await goTo("[aria-label=Casting]", { width: 420, height: 320 });
  await hold(1.6);
  // However long this takes, the film stands still meanwhile.
  await page.waitForSelector("::-p-text(Ilse Marrow)", { timeout: 90_000 });
  await page.waitForNetworkIdle();
  say("CAST", "A face, a voice\nand a past");
  await camera.hidePointer();
  await goTo("[aria-label=Casting] img", { width: 480 });
  await camera.refresh(0.4);
  await hold(2);

  say("CAST", "Drag her\nonto the role");
  await camera.drag("Ilse Marrow", "[aria-label=Roles] li:nth-child(2) button");
  await hold(0.6);
  // This drag bypasses the camera, so only its result is seen, faded in by the refresh.
  await drag(
    page,
    "::-p-aria([name='Tobin Harrack'][role='button'])",
    "[aria-label=Roles] li:nth-child(1) button",
  );
  await camera.refresh(0.3);
  await hold(1);

  say("DIRECT", "Everybody is here.\nPress ACTION");
  await click("DIRECT", { width: 560 });
  await click("ACTION", { width: 500 });
  say("DIRECT", "You see the price\nbefore you pay");
  // The dialog with 12 pixels on each side: one 400 wide gives a view of 424, if the window has
  // room.
  await goTo("dialog[open]", { around: 12 });
  await camera.refresh(0.2);
  await hold(2.5);
  await click("Render");
  say("DIRECT", "The scene\nis being filmed");
  await camera.hidePointer();
  await goTo('[aria-label="Director\'s Monitor"]', { width: 500 });
  // Each round adds 0.8 seconds to the film but waits five real ones, so a minute of rendering
  // takes less than ten seconds on screen.
  for (let isFilming = true; isFilming; isFilming = (await studio.bridge("getPipelineState")).isRunning) {
    await camera.refresh(0.4);
    await hold(0.4);
    await new Promise((resolve) => setTimeout(resolve, 5000));
  }
  await page.waitForSelector("dialog[open] video", { timeout: 60_000 });
  await camera.refresh(0.3);
  await goTo("video[src]", { width: 560 });
  say("DIRECT", "Your first take");
  await hold(1.2);
  // Nine seconds at 24 pictures each make up to 216, every one held for two of the film's 48
  // frames per second.
  await camera.play(0, 9);
  await camera.end("Your turn", "What happens\nin your film?");
  // Nothing is held after the card, so this press isn't in the film. Closing the camera is left to
  // the caller.
  await studio.press("Done");
}

/** The roster of somebody who has been here before. */
export async function prepareActors({ page, reply, press, enter }: TestStudio): Promise<void> {
  await enter("CAST");
  await page.locator("::-p-text(Actors)").click();
  await press("+ Create Actor");
  await reply("google", tobin);
  await page.locator("::-p-text(Random)").click();
  await page.waitForSelector("::-p-text(Tobin Harrack)", { timeout: 90_000 });
  // Filming starts with a click in this room, so the window is left here.
  await enter("WRITE");
}

import { notSpecified } from "../../../common/cast/appearance.ts";
import type { CastingCharacter } from "../../../common/cast.ts";
import { newId } from "../../../common/identifiers.ts";
import { failure, messageOf, type Result } from "../../../common/result.ts";
import type { VoicePreview, VoiceResult } from "../../../common/voices.ts";
import { bridge } from "../../bridge.ts";
import { remembered } from "../../kit/remembered.ts";
import { type Actor, useCastStore } from "../../stores/cast.ts";
import { oneOf } from "../builder/profile.ts";
import { type Creation, newWorkingActorId } from "../create/creation.ts";
import { answerTo, asOrder, forgetOrders, receive } from "../create/orders.ts";
import { paintHeadshot } from "../create/paint-headshot.ts";
import { askForViews, viewsOf } from "../create/views.ts";
import { dropUnusedVoices, saveDesignedVoice } from "../voice/account-places.ts";
import type { RandomRun } from "./random-state.ts";

export const randomActorTexts = [
  "Sculpting the bone…",
  "Sewing the skin on…",
  "Popping eyes in place…",
  "Putting it through school…",
  "Sending it to Hollywood to kill its dreams…",
];

/** How long each text stands, and the longest that anybody waits. */
const textTime = 900;
const longestTime = 60_000;

type KeptActor = RandomRun["orders"] & { actor: Partial<Actor>; actorId?: string | null };

/** What is paid for of an actor who is not complete yet, should the window be loaded anew. */
const kept = remembered<KeptActor | null>("qvtr_random_actor", null);
let isUnderWay = false;

function keep({ nobody, found, actorId, orders }: RandomRun): void {
  kept.write({ ...orders, actorId, actor: { ...nobody, ...found } });
}

/** Stores whom an earlier window did not finish, and gives them what was ordered. */
export function storeInterruptedActor(): void {
  const earlier = kept.read();
  if (isUnderWay || !earlier) return;
  kept.forget();
  const { createActor, updateActor } = useCastStore.getState();
  const { actor, actorId, face, voice } = earlier;
  const id = actorId ?? createActor({ ...actor, creationMethod: "random" });
  if (face) {
    void receive<{ imagePath: string }>(face).then((made) => {
      if (made.success) updateActor(id, { headshotPath: made.imagePath }, "random actor completed");
    });
  }
  if (voice) void giveOrderedVoice(id, voice);
}

async function giveOrderedVoice(
  actorId: string,
  { order, name, description }: NonNullable<RandomRun["orders"]["voice"]>,
): Promise<void> {
  const designed = await answerTo<Result<{ previews: VoicePreview[] }>>(order);
  const generatedVoiceId = designed?.success && designed.previews[0]?.generatedVoiceId;
  if (generatedVoiceId) {
    const saved = await bridge()!.voiceSaveDesigned({ name, description, generatedVoiceId }).catch(failure);
    if (saved.success) {
      useCastStore.getState().updateActor(actorId, voiceFields(name, saved), "random actor completed");
    }
  }
  forgetOrders([order]);
}

function voiceFields(voiceName: string, { voiceId, samplePath: voiceSamplePath }: VoiceResult) {
  return { voiceId, voiceSamplePath, voiceName, voiceSource: "designed" } as const;
}

/** Makes somebody out of nothing, unless that is under way. Whatever fails, an actor is stored in the end. */
export function runRandomActorGeneration(creation: Creation): void {
  const { random, screen } = creation;
  if (random.getState().run || screen.getState().storedActorId) return;
  const run: RandomRun = { nobody: nobody(), found: {}, actorId: null, isCancelled: false, orders: {} };
  random.setState({ run, text: 0 });
  isUnderWay = true;
  for (const text of randomActorTexts.keys()) {
    setTimeout(() => random.getState().run === run && random.setState({ text }), text * textTime);
  }
  const work = castSomebody(creation, run).finally(() => {
    run.orders = {};
    if (run.actorId) endKeeping();
  });
  void Promise.all([wait(randomActorTexts.length * textTime), Promise.race([work, wait(longestTime)])]).then(
    () => finishRandomActor(creation, run),
  );
}

/** The panel was closed on the way. What is ordered already comes to nobody. */
export function cancelRandomRun(creation: Creation): void {
  const { run } = creation.random.getState();
  if (!run || run.actorId) return;
  run.isCancelled = true;
  const { face, voice } = run.orders;
  forgetOrders([face, voice?.order].flatMap((order) => order ?? []));
  endKeeping();
  creation.random.setState({ run: null, text: -1 });
  creation.screen.setState({ isOpen: false });
  dropUnusedVoices(creation);
}

function finishRandomActor(creation: Creation, run: RandomRun): void {
  if (run.isCancelled) return;
  const { images } = viewsOf(run.found.headshotPath);
  const generatedImages = images.length > 0 ? { generatedImages: images } : {};
  run.actorId = useCastStore
    .getState()
    .createActor({ ...run.nobody, ...run.found, ...generatedImages, creationMethod: "random" });
  // Pictures and a voice that arrive later go to this actor, also after the window was reloaded.
  if (Object.values(run.orders).some(Boolean)) keep(run);
  else endKeeping();
  creation.screen.setState({ storedActorId: run.actorId });
}

function endKeeping(): void {
  isUnderWay = false;
  kept.forget();
}

async function castSomebody(creation: Creation, run: RandomRun): Promise<void> {
  console.log("[random] Generating character…");
  const answer = await bridge()!.actorGenerateRandom().catch(failure);
  if (!isAwaited(run)) return;
  if (!answer.success) return console.warn("[random] Character gen failed:", answer.error);
  const { character } = answer;
  console.log("[random] Character:", character.name, character.age, character.gender);
  add(run, recordOf(character), (actor, field) => actor[field] === run.nobody[field]);
  const [face, voice] = await Promise.allSettled([
    giveFace(run, character),
    giveVoice(creation, run, character),
  ]);
  console.log(`[random] Headshot: ${outcomeOf(face)} | Voice: ${outcomeOf(voice)}`);
}

async function giveFace(run: RandomRun, character: CastingCharacter): Promise<void> {
  const workingActorId = newWorkingActorId();
  const order = newId("face");
  run.orders.face = order;
  keep(run);
  const made = await receive(order, paintHeadshot(inWords(character, "ethnicity"), workingActorId, order));
  run.orders.face = undefined;
  if (!made.success) throw new Error(made.error);
  if (!isAwaited(run)) return;
  const headshotPath = made.imagePath;
  console.log("[random] Headshot ready:", headshotPath);
  add(run, { headshotPath }, (actor) => !actor.headshotPath);
  const { gender, age, ethnicity, build } = character;
  const actorDescription = [gender, `${age} years old`, ethnicity, build && `${build} build`]
    .filter(Boolean)
    .join(", ");
  void askForViews({ headshotPath, actorDescription, workingActorId });
}

async function giveVoice(creation: Creation, run: RandomRun, character: CastingCharacter): Promise<void> {
  const words = inWords(character, "heritage");
  const { enhanced } = await bridge()!
    .voiceEnhancePrompt(words)
    .catch(() => ({ enhanced: "" }));
  if (!isAwaited(run)) return;
  const description = enhanced || words;
  console.log("[random] Voice prompt:", description);
  const name = `${character.name} Voice`;
  const order = newId("voices");
  run.orders.voice = { order, name, description };
  keep(run);
  const designed = await bridge()!.voiceDesignFromText(description, asOrder("voices", order, order));
  const [preview] = designed.success ? designed.previews : [];
  if (!preview || !isAwaited(run)) forgetOrders([order]);
  if (!designed.success) throw new Error(designed.error);
  if (!preview || !isAwaited(run)) return;
  const { generatedVoiceId } = preview;
  const saved = await saveDesignedVoice(creation, { name, description, generatedVoiceId }, (voice) => {
    if (!isAwaited(run)) return;
    run.orders.voice = undefined;
    add(run, voiceFields(name, voice), (actor) => !actor.voiceId);
  });
  forgetOrders([order]);
  if (!saved.success) throw new Error(saved.error);
  console.log("[random] Voice ready:", saved.voiceId);
  if (run.isCancelled) dropUnusedVoices(creation);
}

/** What is found after the actor was stored fills what they still lack. */
function add(
  run: RandomRun,
  found: Partial<Actor>,
  isLacking: (actor: Actor, field: keyof Actor) => boolean,
): void {
  Object.assign(run.found, found);
  const actor = storedActor(run);
  if (!actor) {
    keep(run);
    return;
  }
  const fields = Object.entries(found).filter(([field]) => isLacking(actor, field as keyof Actor));
  useCastStore.getState().updateActor(actor.id, Object.fromEntries(fields), "random actor completed");
}

/** Nobody pays for somebody who was given up or deleted. */
function isAwaited(run: RandomRun): boolean {
  return !run.isCancelled && (run.actorId === null || storedActor(run) !== undefined);
}

function storedActor({ actorId }: RandomRun): Actor | undefined {
  return useCastStore.getState().actors.find(({ id }) => id === actorId);
}

function nobody(): Partial<Actor> {
  return {
    name: "Unknown Actor",
    age: 30,
    gender: oneOf(["male", "female", "non-binary"]),
    ethnicity: notSpecified,
    build: "Average",
    height: notSpecified,
    hairColor: notSpecified,
    hairStyle: notSpecified,
    eyeColor: notSpecified,
    skinTone: notSpecified,
    distinguishingFeatures: "",
    description: "",
    influences: "",
    voiceDescription: "",
    consistencyScore: 85 + Math.floor(Math.random() * 10),
  };
}

/** Everything that is known of them but their weight, which nobody asked for. */
function recordOf({ weight, ...character }: CastingCharacter): Partial<Actor> {
  return Object.fromEntries(Object.entries(character).filter(([field, value]) => value && field in nobody()));
}

/** For the painter, or for the voice. */
function inWords(character: CastingCharacter, about: "ethnicity" | "heritage"): string {
  const { gender, age, ethnicity, build, eyeColor, skinTone, distinguishingFeatures } = character;
  const hair = [character.hairColor, character.hairStyle].filter(Boolean).join(" ");
  const looks = [
    build && `${build} build.`,
    hair && `${hair} hair.`,
    eyeColor && `${eyeColor} eyes.`,
    skinTone && `${skinTone} skin.`,
    distinguishingFeatures && `Distinctive features: ${distinguishingFeatures}.`,
    character.description,
  ];
  return [
    `${gender}, ${age} years old, ${ethnicity} ${about}.`,
    ...(about === "ethnicity" ? looks : [character.description, character.voiceDescription]),
  ]
    .filter(Boolean)
    .join(" ");
}

function outcomeOf(result: PromiseSettledResult<void>): string {
  return result.status === "fulfilled" ? "fulfilled" : `rejected, ${messageOf(result.reason)}`;
}

function wait(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms));
}

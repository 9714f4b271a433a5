/*
 * Checks the way from ingredients to a finished actor: first the words that are made from the
 * chips, then the steps that order portraits and voices. A fake window stands in for the platform:
 * a test sets the answer for a channel before the step that asks, and reads afterwards which
 * requests were made. Counting these requests shows that equal words are not ordered twice. The
 * steps share one creation, renewed before each test, and must run in the order a user would take
 * them, unless a test fills the stores itself.
 */
import { afterAll, beforeEach, describe, expect, test, vi } from "vitest";
import { headshotSetting } from "../../../common/cast/headshot-prompt.ts";
import type { ProjectAddress } from "../../../common/project.ts";
import { openFakeWindow } from "../../../test/fake-window.ts";
import { useCastStore } from "../../stores/cast.ts";
import { type Creation, creationAt, endCreation } from "../create/creation.ts";
import { createBuilderActor } from "./create-actor.ts";
import { generateActorHeadshot, tryAnotherHeadshot } from "./headshot.ts";
import {
  builderVoiceDescription,
  buildHeadshotPromptFromChips,
  type Ingredients,
  profileOf,
} from "./profile.ts";
import {
  acceptBuilderVoice,
  acceptLookAndDesignVoice,
  redesignVoices,
  showAnotherVoice,
} from "./voice-step.ts";

/**
 * A name of one space counts as none, which is why the profile is expected to be called "AI
 * Actor".
 */
const mentor: Ingredients = { name: " ", age: 43, gender: "female", ethnicity: "East Asian", chips: [] };

describe("what the chips say", () => {
  test("to the painter: only what is seen on a face", () => {
    const plain = `${headshotSetting} Subject is female. Approximately 43 years old. East Asian ethnicity.`;
    expect(buildHeadshotPromptFromChips(profileOf(mentor))).toBe(plain);
    // Smirk, Petite and Afro leave no trace in the expected prompt. Bald stands before Afro in the
    // list, and Bald is the hair that is painted.
    const chips = ["Smirk", "Bald", "Slim", "Petite", "Afro", "Lip scar", "Dimples", "The Old Soul"];
    const profile = profileOf({ ...mentor, chips: [...chips, "Raw Nerve", "Razor Wit"] });
    expect(buildHeadshotPromptFromChips(profile)).toBe(
      `${plain} Slim build. Bald. Distinctive features: Lip scar, Dimples. Wise eyes, contemplative expression, serene. The actor has a similar screen presence and look to Raw Nerve and Razor Wit, but is a unique individual — NOT these actual people.`,
    );
    // Age, gender and ethnicity without a single chip already score 65; the ten chips raise it to
    // 85.
    expect([profile.name, profile.score, profileOf(mentor).score]).toEqual(["AI Actor", 85, 65]);
  });

  test("to the voice service: how old, how it sounds, where from", () => {
    const said = (change: Partial<Ingredients>) =>
      builderVoiceDescription(profileOf({ ...mentor, ...change }));
    // The accent takes the place of the ethnicity: with Scottish chosen, nothing is said of East
    // Asian vocal characteristics, as it is in the next case.
    expect(said({ chips: ["Raspy", "Scottish", "The Wise Mentor"] })).toBe(
      "A middle-aged female voice. that is raspy. with a Scottish accent. calm and authoritative, patient delivery",
    );
    expect(said({ age: 24, chips: ["Raw Nerve", "Indie Darling"] })).toBe(
      "A young adult female voice. with East Asian vocal characteristics. Vocal energy: vulnerable and unpredictable",
    );
    // The age is put into words by bands: 24 is young adult, 43 middle-aged and 50 older. Without
    // chips, this ethnicity adds nothing to the description.
    expect(said({ age: 50, ethnicity: "Black" })).toBe("A older female voice");
  });
});

describe("building an actor", () => {
  let studio: ReturnType<typeof openFakeWindow>;
  let creation: Creation;
  const state = () => creation.builder.getState();
  beforeEach(() => {
    // There is no creation yet before the first test. Later the old one is ended before a new one
    // is asked for at the same place.
    if (creation) endCreation(creation);
    studio = openFakeWindow();
    useCastStore.setState({ actors: [] });
    creation = creationAt("board", { method: "ai-generate" });
    // With "surprise" the gender has to be drawn, so tests that count orders or compare faces set
    // a definite one themselves.
    creation.builder.setState({ ...mentor, gender: "surprise" });
    studio.answers["image:enhance-prompt"] = { success: true, enhanced: "better" };
    studio.answers["voice:enhance-prompt"] = { success: true, enhanced: "better" };
    studio.answers["image:generate-headshot"] = { success: true, imagePath: "/one.png" };
    // The reference pack is refused in all these tests, so a finished actor has no generated
    // images.
    studio.answers["image:generate-reference-pack"] = { success: false, error: "later" };
  });
  afterAll(() => vi.unstubAllGlobals());

  test("a failed second look leaves the first to be accepted, and the surprise as it was drawn", async () => {
    await generateActorHeadshot(creation);
    const gender = state().profile?.resolvedGender;
    expect(["male", "female", "non-binary"]).toContain(gender);
    // The refusal gives no reason, so the error expected below is the builder's own text.
    studio.answers["image:generate-headshot"] = { success: false };
    await tryAnotherHeadshot(creation);
    // The gender drawn for the first portrait has to survive the second try; a new draw could turn
    // the actor into somebody else.
    expect(state()).toMatchObject({ step: "headshot", profile: { resolvedGender: gender } });
    expect(creation.look.getState()).toMatchObject({
      headshotPath: "/one.png",
      error: "Image generation failed. Try Again to retry.",
    });
  });

  test("without any voice the actor is finished all the same", async () => {
    await generateActorHeadshot(creation);
    studio.answers["voice:design-from-text"] = { success: false, error: "No key." };
    studio.answers["voice:search-library"] = { success: true, voices: [] };
    await acceptLookAndDesignVoice(creation);
    // The library is asked three times before the search is given up. The reason why the design
    // failed is still the error that is shown.
    expect(studio.requests.filter(({ channel }) => channel === "voice:search-library")).toHaveLength(3);
    expect(creation.voice.getState()).toMatchObject({ mode: "library", error: "No key." });
    // There is no voice to save, so accepting leads straight on to the preview.
    await acceptBuilderVoice(creation);
    expect(state().step).toBe("preview");
    createBuilderActor(creation);
    const [actor] = useCastStore.getState().actors;
    // Without a chip for it, the build is "Average".
    expect(actor).toMatchObject({
      name: "AI Actor",
      headshotPath: "/one.png",
      build: "Average",
      description: "",
    });
    expect([actor?.voiceId, actor?.voiceSource, actor?.generatedImages]).toEqual([
      undefined,
      undefined,
      undefined,
    ]);
  });

  test("what was made from the same words is shown again, and nobody pays for it twice", async () => {
    const asked = (channel: string) =>
      studio.requests.filter((request) => request.channel === channel).length;
    const answer = (id: string) => ({ success: true, previews: [{ generatedVoiceId: id }] });
    // Plays the memory of the service: an order that was answered before gets the same answer
    // under its id, and an unknown one gets null.
    const kept: Record<string, unknown> = {};
    const { promise, resolve } = Promise.withResolvers<void>();
    studio.answers["orders:answer"] = (order: string) => kept[order] ?? null;
    studio.answers["voice:design-from-text"] = async (_: unknown, { newOrder }: ProjectAddress) => {
      // The request is already counted when its answer is made, so the first one is "voice 1".
      const id = `voice ${asked("voice:design-from-text")}`;
      // Only the first voice is held back, so that a second build can overtake it.
      if (id === "voice 1") await promise;
      kept[newOrder!.id] = answer(id);
      return answer(id);
    };
    studio.answers["image:generate-headshot"] = () => ({
      ...{ success: true, imagePath: `/${asked("image:generate-headshot")}.png` },
    });
    const shown = () => creation.voice.getState().previews[0]?.generatedVoiceId;
    // The gender is fixed and only the age varies, so it alone decides whether the words for the
    // painter or for the voice service differ.
    const build = async (age: number) => {
      creation.builder.setState({ step: "builder", gender: "male", age });
      await generateActorHeadshot(creation);
      return acceptLookAndDesignVoice(creation);
    };
    const first = build(43);
    await vi.waitFor(() => expect(asked("voice:design-from-text")).toBe(1));
    // The portrait's words name the exact age, so 44 needs a second face. The voice's words say
    // "middle-aged" for 43 and 44 alike, so this build shares the voice that is still on its way
    // and doesn't wait for it.
    await build(44);
    expect([state().step, asked("image:generate-headshot")]).toEqual(["voice", 2]);
    resolve();
    await first;
    // The held-back answer reaches the later build too, as it was ordered with the same words.
    expect([state().step, shown()]).toEqual(["voice", "voice 1"]);
    await build(44);
    // At 70 both texts are new: a third face and a second voice. The repeated 44 just before
    // orders nothing.
    await build(70);
    expect([asked("image:generate-headshot"), shown()]).toEqual([3, "voice 2"]);
    // Going back brings the second face and the first voice again, while the counts stay at three
    // and two.
    await build(44);
    expect([asked("voice:design-from-text"), shown()]).toEqual([2, "voice 1"]);
    expect([asked("image:generate-headshot"), creation.look.getState().headshotPath]).toEqual([3, "/2.png"]);
    // Asking for other voices is a wish for something new, so it places an order although the
    // words are the same.
    await redesignVoices(creation);
    expect([asked("voice:design-from-text"), shown()]).toEqual([3, "voice 3"]);

    studio.answers["voice:save-designed"] = { success: true, voiceId: "a", samplePath: "/a.mp3" };
    await acceptBuilderVoice(creation);
    // The second press finds the voice already saved: one request, and the step is still the
    // preview.
    await acceptBuilderVoice(creation);
    expect([state().step, asked("voice:save-designed")]).toEqual(["preview", 1]);
  });

  test("whoever goes back to earlier ingredients sees the face that was painted from them", async () => {
    const generate = (gender: Ingredients["gender"]) => {
      creation.builder.setState({ step: "builder", gender });
      return generateActorHeadshot(creation);
    };
    const look = () => creation.look.getState();
    await generate("female");
    // Promises as answers keep both portraits unfinished until the test resolves them, so the
    // order of arrival can be chosen.
    const answers = { male: Promise.withResolvers(), androgynous: Promise.withResolvers() };
    studio.answers["image:generate-headshot"] = answers.male.promise;
    const male = generate("male");
    // The male order has to be out before the answer for this channel is replaced further down.
    await vi.waitFor(() => expect(studio.requests.at(-1)?.channel).toBe("image:generate-headshot"));
    await generate("female");
    // Her face is shown at once and nothing counts as being painted, although the male portrait is
    // still on its way.
    expect(look()).toMatchObject({ headshotPath: "/one.png", painting: null });
    studio.answers["image:generate-headshot"] = answers.androgynous.promise;
    void generate("androgynous");
    // His portrait was ordered before and is still unfinished, so this returns without a new order
    // and without waiting.
    await generate("male");
    answers.male.resolve({ success: true, imagePath: "/male.png" });
    await male;
    expect(look()).toMatchObject({ headshotPath: "/male.png", painting: null });
    answers.androgynous.resolve({ success: true, imagePath: "/other.png" });
    // The portrait that comes last joins the faces but doesn't push aside the one on show, which
    // belongs to the current ingredients. Three orders were made for five calls.
    await vi.waitFor(() => expect(look().faces).toEqual(["/one.png", "/male.png", "/other.png"]));
    const ordered = studio.requests.filter(({ channel }) => channel === "image:generate-headshot");
    expect([look().headshotPath, ordered.length]).toEqual(["/male.png", 3]);
  });

  test("a voice that the service won't keep holds nobody up twice", async () => {
    await generateActorHeadshot(creation);
    studio.answers["voice:design-from-text"] = { success: true, previews: [{ generatedVoiceId: "one" }] };
    await acceptLookAndDesignVoice(creation);
    studio.answers["voice:save-designed"] = { success: false, error: "No places left." };
    await acceptBuilderVoice(creation);
    // The first refusal keeps the user at the voice step and gives the reason.
    expect([state().step, creation.voice.getState().error]).toEqual(["voice", "No places left."]);
    // The service still refuses, but this time the actor goes on without the voice.
    await acceptBuilderVoice(creation);
    expect(state().step).toBe("preview");
  });

  test("behind the last voice of the library come others, or the first again", async () => {
    // The profile is set by hand, as no portrait is ordered in this test to create it.
    creation.builder.setState({ profile: profileOf(mentor) });
    const voices = ["a", "b"].map((voiceId) => ({ voiceId, name: voiceId }));
    creation.voice.setState({ mode: "library", matches: [voices[0]!] });
    studio.answers["voice:search-library"] = { success: true, voices };
    await showAnotherVoice(creation);
    // The search returns "a" once more along with "b", but "a" is not listed twice; the place
    // moves from 0 to 1.
    expect(creation.voice.getState()).toMatchObject({ matches: voices, match: 1 });
    await showAnotherVoice(creation);
    // The same search brings nothing new behind "b", so the place goes round to 0.
    expect(creation.voice.getState()).toMatchObject({ matches: voices, match: 0 });
  });
});

import { headshotAmong, type Portraits, withPortraits } from "../../../common/cast/real-person.ts";
import type { ActorRecord } from "../../../common/cast.ts";
import { messageOf, type Result } from "../../../common/result.ts";
import { answerTo, forgetOrders, receive } from "../../film/actor-orders.ts";
import { pictureChanged } from "../../kit/picture.tsx";
import type { Creation } from "../create/creation.ts";

/** What comes of a real person's shoots, whether this window ordered them or the one before it. */

type NewPerson = Result<{ actor: ActorRecord }>;
type NewPortraits = Result<{ images: Portraits }>;

/** The first portrait makes the actor. `refusal` says why it is missing. */
export async function receivePerson(
  creation: Creation,
  order: string,
  coming?: Promise<NewPerson>,
  refusal: () => string | undefined = () => undefined,
): Promise<void> {
  const { person } = creation;
  const answer = await receive(order, coming);
  if (answer.success) {
    const { actor } = answer;
    person.setState({
      shoot: "test-shot",
      actor,
      bible: actor.synthesizedDescription ?? "",
      shootError: actor.images?.portrait ? null : (refusal() ?? "The portrait could not be taken."),
    });
  } else {
    console.error("[real-person] Test shoot failed:", answer.error);
    person.setState({ shoot: "writing", shootError: answer.error || "Generation failed." });
  }
  person.setState({ order: null });
}

/** Shots that failed stay as they were. Answers nothing when the main process was not reached. */
export async function receivePortraits(
  { person }: Creation,
  order: string,
  coming: Promise<NewPortraits | null>,
  refusal: () => string | undefined = () => undefined,
): Promise<NewPortraits | null> {
  let answer: NewPortraits | null = null;
  try {
    answer = await coming;
    if (answer?.success) {
      keepPortraits(person, answer.images);
      person.setState({ shootError: refusal() ?? null });
    } else person.setState({ shootError: answer?.error || "Re-render failed." });
  } catch (error) {
    console.error("[real-person] Re-render failed:", error);
    person.setState({ shootError: messageOf(error) || "Re-render failed." });
  }
  forgetOrders([order]);
  person.setState({ isRendering: false, status: null, order: null });
  return answer;
}

/** The shoot that was under way when the window closed. */
export async function awaitShoot(creation: Creation): Promise<void> {
  const { person } = creation;
  const { order, shoot, actor } = person.getState();
  if (!order) return;
  if (!actor) {
    person.setState({ shoot: "shooting-test" });
    return receivePerson(creation, order);
  }
  person.setState({ isRendering: true });
  const answer = await receivePortraits(creation, order, answerTo(order));
  if (shoot === "done") return answer?.success ? keepTexts(creation) : undefined;
  person.setState({ shoot: shoot === "rendering-all" && answer ? "done" : "test-shot" });
}

/** The edited texts were what the shots were taken from: they are the actor's now. */
export function keepTexts({ person }: Creation): void {
  person.setState(({ actor, description, bible }) => ({
    actor: actor && {
      ...actor,
      hollywoodDescription: description,
      synthesizedDescription: bible,
      description: bible,
    },
  }));
}

function keepPortraits(person: Creation["person"], portraits: Portraits): void {
  person.setState(({ actor }) => ({
    actor: actor && {
      ...actor,
      images: { ...actor.images, ...portraits },
      generatedImages: withPortraits(actor.generatedImages, portraits),
      headshotPath: actor.headshotPath ?? headshotAmong(portraits),
    },
  }));
  // They lie where the earlier ones lay.
  for (const path of Object.values(portraits)) pictureChanged(path);
}

import { messageOf } from "../../common/result.ts";
import { asSentence } from "../../common/words.ts";
import { KnownError, type Trouble, troubleIn } from "../known-error.ts";
import { BrokenOffError } from "../services/video-render.ts";

/** What the user is told of a take that failed. */
export interface FailureTexts {
  /** In the studio. */
  inApp: string;
  /** By the operating system. */
  notification: string;
}

export function textsOfFailure(error: unknown, isOnKling = false): FailureTexts {
  if (error instanceof BrokenOffError) {
    const { inApp, notification } = textsOfFailure(error.cause, isOnKling);
    return { inApp: `${asSentence(inApp)} What was filmed before that is kept as a take.`, notification };
  }
  const message = messageOf(error);
  const kind = (error instanceof KnownError && error.kind) || troubleIn(message);
  // Nobody can switch to it then.
  return kind === "likeness" && isOnKling ? likenessOnKling : describeRenderError(message, kind);
}

/** An error that does not know what is the matter is explained by what its words are about. */
export function describeRenderError(
  message = "",
  kind: Trouble = troubleIn(message) ?? "told",
): FailureTexts {
  if (kind === "told") return asItStands(message);
  const { inApp, notification } = texts[kind];
  return { inApp: inApp.map(asSentence).join(" "), notification: notification.map(asSentence).join(" ") };
}

function asItStands(message: string): FailureTexts {
  return {
    inApp: message || "Unexpected render error",
    notification: (message || "Unknown error").slice(0, 80),
  };
}

const likenessOnKling: FailureTexts = {
  inApp:
    "Kling took a picture of this scene for one of a real person. Choose another picture of whoever is seen, or a more stylised one, then press ACTION again.",
  notification: "A picture was taken for one of a real person. Choose another one and try again.",
};

const texts: Record<Exclude<Trouble, "told">, { inApp: string[]; notification: string[] }> = {
  likeness: {
    inApp: [
      "This scene's reference was blocked by Seedance's likeness filter — a known limitation we're actively working on. It sometimes blocks AI-generated character images, so this isn't anything wrong on your end.",
      "To render this scene now, switch it to Kling 3, which handles character references reliably.",
    ],
    notification: [
      "Render blocked by Seedance's likeness filter — a known limitation.",
      "Switch this scene to Kling 3 to render now.",
    ],
  },
  download: {
    inApp: [
      "The scene rendered, but we couldn't download the finished video — usually a brief network or CDN hiccup, not a problem with your scene.",
      // Another ACTION would be paid for again.
      "It is paid for and comes by itself later: there is no need to film it again.",
    ],
    notification: ["Couldn't download the finished video (network/CDN hiccup)."],
  },
  contentFilter: {
    inApp: [
      "The video provider's content filter blocked this scene — its prompt or a reference image tripped a safety rule.",
      "Try rephrasing the action/dialogue for this scene, or swap the reference image, then press ACTION again.",
    ],
    notification: [
      "Render blocked by the provider's content filter",
      "Adjust the scene's wording or references and try again.",
    ],
  },
  session: {
    inApp: [
      "Your session expired, so this render couldn’t be authorized",
      "Sign out and sign back in, then press ACTION again.",
    ],
    notification: ["Session expired — render not authorized", "Sign out and back in, then try again."],
  },
  throttle: {
    inApp: [
      "The video provider is busy right now and throttled this render",
      "Give it a minute, then press ACTION again.",
    ],
    notification: ["Provider busy — render throttled", "Wait a minute and try again."],
  },
  corruptSegment: {
    inApp: [
      "A video segment came back corrupted from the video provider. This is almost always a temporary hiccup on their end — not a problem with your scene or script.",
      "An automatic retry didn’t clear it, which usually means a brief provider outage — wait a minute and press ACTION again.",
    ],
    notification: ["Render failed: corrupted segment from the provider."],
  },
};

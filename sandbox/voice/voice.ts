import type { Answer, Call, Sandbox, Service } from "../service.ts";
import { refuse } from "./refusals.ts";
import { isolateVoice, makeEffectFile, makeMusicFile, sayLine } from "./sounds.ts";
import {
  answerVoice,
  answerVoices,
  cloneVoice,
  deleteVoice,
  designPreviews,
  playPreview,
  saveDesigned,
  searchSharedVoices,
} from "./voices.ts";

/** The voice service: voices to find, design, clone and speak with; music, effects, and speech freed from noise.
 *  Some operations answer under an older and a newer name. */
export const voice: Service = async (call, sandbox) => {
  // Previews are plain files; all the rest needs the key.
  const [, preview] = call.path.match(/^\/previews\/(\w+)\.mp3$/) ?? [];
  if (preview) return playPreview(preview, sandbox);
  if (call.headers["xi-api-key"] !== sandbox.settings.ELEVENLABS_API_KEY) {
    return refuse(401, "invalid_api_key", "Invalid API key");
  }
  const endpoint = `voice${call.path}`;
  await sandbox.delay(endpoint);
  const queued = sandbox.takeReply(endpoint);
  if (queued !== undefined) return { body: queued as object };
  if (sandbox.takeSwitch("content-refusal", endpoint)) {
    return refuse(400, "content_against_policy", "The request goes against the terms of service.");
  }
  const answer = await work(call, sandbox);
  const isSound = answer.body instanceof Uint8Array;
  return isSound && sandbox.takeSwitch("empty-result", endpoint) ? { ...answer, body: "" } : answer;
};

function work(call: Call, sandbox: Sandbox): Answer | Promise<Answer> {
  const [, collection, id = ""] = call.path.match(/^\/v1\/(voices|text-to-speech)\/(?!add$)(\w+)$/) ?? [];
  switch (`${call.method} ${id ? `/v1/${collection}/<id>` : call.path}`) {
    case "GET /v1/voices":
      return answerVoices(sandbox);
    case "GET /v1/voices/<id>":
      return answerVoice(id, sandbox);
    case "DELETE /v1/voices/<id>":
      return deleteVoice(id, sandbox);
    case "GET /v1/shared-voices":
      return searchSharedVoices(call, sandbox);
    case "POST /v1/text-to-voice/create-previews":
    case "POST /v1/text-to-voice/design":
      return designPreviews(call, sandbox);
    case "POST /v1/text-to-voice":
    case "POST /v1/text-to-voice/create-voice-from-preview":
      return saveDesigned(call, sandbox);
    case "POST /v1/voices/add":
      return cloneVoice(call, sandbox);
    case "POST /v1/text-to-speech/<id>":
      return sayLine(id, call, sandbox);
    case "POST /v1/sound-generation":
      return makeEffectFile(call);
    case "POST /v1/music":
      return makeMusicFile(call);
    case "POST /v1/audio-isolation":
      return isolateVoice(call);
    default:
      return { status: 404, body: { detail: "Not Found" } };
  }
}

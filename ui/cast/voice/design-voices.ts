import { genderIn } from "../../../common/cast/appearance.ts";
import { formNow } from "../create/actor-form.ts";
import type { Creation } from "../create/creation.ts";
import { buildVoiceDesignPrompt } from "../create/form-in-words.ts";
import { genderOf } from "../create/gender.ts";
import { findVoices } from "./find-voices.ts";
import { acceptVoice, choiceOf, clearVoices, type VoiceWords } from "./voice-choice.ts";
import { designedFrom } from "./voice-orders.ts";

/** Shows the voices that fit the form. Those that were designed from the same words are there already, and paid for. */
export async function designVoiceFromForm(creation: Creation): Promise<void> {
  const { voice } = creation;
  const isNew = voice.getState().madeFrom !== wantedVoice(creation).prompt;
  voice.setState({ isOpen: true });
  if (isNew) await seekVoices(creation);
}

/** "Redesign" and "Try Another". */
export async function nextPackageVoice(creation: Creation): Promise<void> {
  const { mode, matches, match } = creation.voice.getState();
  if (mode === "designed" || matches.length === 0) return seekVoices(creation, { others: true });
  creation.player.stop();
  creation.voice.setState({ match: (match + 1) % matches.length, error: null });
}

/** The voices that were there stay until others are. Whoever closed the panel meanwhile is shown the new ones. */
async function seekVoices(creation: Creation, { others = false } = {}): Promise<void> {
  const { voice, player } = creation;
  if (voice.getState().soughtFor !== null) return;
  player.stop();
  const { prompt, gender } = wantedVoice(creation);
  voice.setState({ error: null, soughtFor: prompt });
  console.log("[voice-design]", prompt);
  const { previews, refusal } = await designedFrom(creation, prompt, { others });
  // Where the service has none to offer and no reason, its library may.
  const matches = previews.length > 0 || refusal ? [] : await findVoices(prompt, gender);
  if (previews.length + matches.length === 0) {
    const error = refusal ? `Voice Design failed: ${refusal}` : "No voices found. Try other words.";
    voice.setState({ error });
  } else {
    clearVoices(creation);
    const found = previews.length > 0 ? choiceOf(creation, previews) : { mode: "library" as const, matches };
    voice.setState({ ...found, madeFrom: prompt });
  }
  voice.setState({ soughtFor: null, isOpen: true });
}

/** Where the form doesn't say whose it is, the description or the role does. */
function wantedVoice(creation: Creation) {
  const gender = genderOf(creation);
  return {
    gender: genderIn(gender) ?? undefined,
    prompt: buildVoiceDesignPrompt({ ...formNow(creation), gender }),
  };
}

/** The panel closes once the actor has the voice. Otherwise it says why not. */
export async function acceptPackageVoice(creation: Creation): Promise<void> {
  if (!(await acceptVoice(creation, voiceWords(creation)))) return;
  creation.voice.setState({ isOpen: false });
  creation.person.setState({ chosenVoice: "accepted" });
}

/** What a designed voice is saved as. */
export function voiceWords(creation: Creation): VoiceWords {
  const { name, voiceDescription, description } = formNow(creation);
  return { name: `${name.trim() || "Actor"} Voice`, description: voiceDescription || description };
}

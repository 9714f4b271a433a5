import { formNow } from "../create/actor-form.ts";
import type { Creation } from "../create/creation.ts";

/** "Export": what was written about the actor, as a file. It carries no pictures and no voice. */
export function exportActorFile(creation: Creation): void {
  const url = URL.createObjectURL(new Blob([actorFileOf(creation)], { type: "application/json" }));
  const link = document.createElement("a");
  link.href = url;
  link.download = actorFileName(formNow(creation).name);
  link.click();
  URL.revokeObjectURL(url);
}

export function actorFileName(name: string): string {
  return `${(name || "actor").replace(/\s+/g, "-").toLowerCase()}.actor`;
}

export function actorFileOf(creation: Creation): string {
  const form = formNow(creation);
  const exported = {
    format: "quillo-kestrane-actor-v1",
    exportedAt: new Date().toISOString(),
    name: form.name || "Untitled Actor",
    age: Number.isNaN(form.age) ? null : form.age,
    gender: form.gender || null,
    ethnicity: form.ethnicity || null,
    build: form.build || null,
    height: form.height || null,
    hairColor: form.hairColor || null,
    hairStyle: form.hairStyle || null,
    eyeColor: form.eyeColor || null,
    skinTone: form.skinTone || null,
    distinguishingFeatures: form.distinguishingFeatures || null,
    description: form.description || null,
    influences: form.influences || null,
    voiceDescription: form.voiceDescription || null,
    hasLook: creation.look.getState().isAccepted,
    hasVoice: creation.voice.getState().accepted !== null,
  };
  return JSON.stringify(exported, null, 2);
}

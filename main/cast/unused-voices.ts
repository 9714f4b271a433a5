import fs from "node:fs";
import path from "node:path";
import type { ActorRecord } from "../../common/cast.ts";
import { messageOf } from "../../common/result.ts";
import { ordersInWork } from "../orders/ledger.ts";
import { deleteVoice } from "../services/voice/voices.ts";
import { readActorLibrary } from "../storage/actor-library.ts";
import { readJsonSafe, writeJsonAtomic } from "../storage/json-file.ts";
import type { Studio } from "../studio.ts";

/** The user's account at the voice service has few places, ten in a small plan. A voice that was designed or cloned for
 *  an actor leaves it when nobody has it any more; what is filmed right now may still speak with it. */

/** Of two lists that followed each other: the voices that actors have lost. */
export function freeVoices(
  studio: Studio,
  before: ActorRecord[],
  library: ActorRecord<string | Date>[],
): void {
  const inUse = new Set(library.map(({ voiceId }) => voiceId));
  const present = new Map(library.map((actor) => [actor.id, actor]));
  const lost = before.filter(({ id, voiceId, voiceSource, modifiedAt }) => {
    if (!voiceId || inUse.has(voiceId) || !["designed", "cloned"].includes(voiceSource ?? "")) return false;
    const now = present.get(id);
    // Not by a window or another computer that still has an earlier record.
    return !now || timeOf(now.modifiedAt) > timeOf(modifiedAt);
  });
  if (lost.length === 0) return;
  const unused = new Set([...unusedVoices(studio), ...lost.map(({ voiceId }) => voiceId!)]);
  write(studio, [...unused]);
  void deleteUnusedVoices(studio);
}

/** What could not be deleted stays for the next start. */
export async function deleteUnusedVoices(studio: Studio): Promise<void> {
  try {
    const unused = unusedVoices(studio);
    if (unused.length === 0) return;
    if (ordersInWork(studio).length > 0) {
      setTimeout(() => void deleteUnusedVoices(studio), 60_000).unref();
      return;
    }
    const inUse = new Set(readActorLibrary(studio.folders).map(({ voiceId }) => voiceId));
    const gone: string[] = [];
    for (const voiceId of unused) {
      if (inUse.has(voiceId) || (await deleteVoice(studio, voiceId))) gone.push(voiceId);
    }
    write(
      studio,
      unusedVoices(studio).filter((voiceId) => !gone.includes(voiceId)),
    );
  } catch (error) {
    console.warn("[voice] Unused voices stay in the account for now:", messageOf(error));
  }
}

function unusedVoices(studio: Studio): string[] {
  return readJsonSafe<string[]>(fileIn(studio), []);
}

function write(studio: Studio, voiceIds: string[]): void {
  fs.mkdirSync(studio.folders.data, { recursive: true });
  writeJsonAtomic(fileIn(studio), voiceIds);
}

function fileIn({ folders }: Studio): string {
  return path.join(folders.data, "unused-voices.json");
}

function timeOf(time: string | Date | undefined): number {
  return time ? new Date(time).getTime() : 0;
}

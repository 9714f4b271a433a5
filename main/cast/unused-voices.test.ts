import { afterAll, expect, test, vi } from "vitest";
import type { ActorRecord } from "../../common/cast.ts";
import type { NewOrder } from "../../common/orders.ts";
import { createTestStudio } from "../../test/fake-desktop.ts";
import { startSandbox } from "../../test/sandbox.ts";
import { keepOrder } from "../orders/keep-order.ts";
import { libraryHandlers } from "./library.ts";
import { voiceHandlers } from "./voices.ts";

const sandbox = await startSandbox();
afterAll(sandbox.stop);

test("designed and cloned voices leave the account with their last actor, but not in the middle of a take", async () => {
  const studio = createTestStudio({ env: { ...sandbox.settings } });
  const cast = libraryHandlers(studio);
  const voices = voiceHandlers(studio);
  const spoken = await voices["voice:text-to-speech"]({ text: "They never knock.", voiceId: "libraryRuth" });
  const filePath = spoken.success ? spoken.audioPath : "";
  const clone = async (name: string) => {
    const cloned = await voices["voice:clone-from-file"]({ name, description: "", filePath });
    return cloned.success ? cloned.voiceId : "";
  };
  const inAccount = async () => {
    const answer = await voices["voice:list"]();
    return answer.success ? answer.voices.map(({ voice_id }) => voice_id) : [];
  };
  const save = (castActors: ActorRecord[]) =>
    cast["actor:save-cast"](
      { castActors, castAssignments: [], castAuditions: [] },
      studio.page({ projectPath: undefined }),
    );
  const [first, second, shared, picked] = [
    await clone("1"),
    await clone("2"),
    await clone("3"),
    await clone("4"),
  ];
  const actor = (id: string, voiceId: string, more: Partial<ActorRecord> = {}): ActorRecord => ({
    ...{ id, name: id, voiceId, voiceSource: "cloned", modifiedAt: "2026-01-01T00:00:00Z" },
    ...more,
  });
  const [ada, twin] = [actor("ada", first), actor("twin", shared)];
  const ben = actor("ben", picked, { voiceSource: "library" });
  save([ada, twin, actor("other twin", shared), ben]);

  const take = Promise.withResolvers<{ success: true }>();
  const order: NewOrder = { id: "one", kind: "take", place: "scene-1", about: { ordered: {} } };
  const filming = keepOrder(studio, order, null, () => take.promise);
  const later = { voiceId: second, modifiedAt: "2026-01-02T00:00:00Z" };
  save([{ ...ada, ...later }, twin]);
  // Another computer still has the earlier record.
  save([ada, twin]);
  save([{ ...ada, ...later }, twin]);
  expect(await inAccount()).toHaveLength(4);
  take.resolve({ success: true });
  await filming;
  cast["actors:load-global"]();
  await vi.waitFor(async () => expect(await inAccount()).toEqual([second, shared, picked]));
});

import { expect, test } from "vitest";
import { createBridgeObject } from "./bridge-object.ts";
import type { Connection } from "./connection.ts";

function fakeConnection() {
  const sent: unknown[] = [];
  const listeners: { channel: string; listener: (payload: unknown) => void }[] = [];
  const connection: Connection = {
    ask: async (channel, argument, about) => {
      sent.push(about === undefined ? [channel, argument] : [channel, argument, about]);
    },
    tell: (channel, argument) => {
      sent.push([channel, argument]);
    },
    listen: (channel, listener) => {
      const entry = { channel, listener };
      listeners.push(entry);
      return () => listeners.splice(listeners.indexOf(entry), 1);
    },
  };
  const push = (channel: string, payload?: unknown) => {
    for (const entry of [...listeners]) if (entry.channel === channel) entry.listener(payload);
  };
  return { bridge: createBridgeObject(connection), sent, push };
}

test("the bridge has its 256 members", () => {
  const members = Object.keys(fakeConnection().bridge);
  expect(members).toHaveLength(256);
  expect(members.filter((name) => /^on[A-Z]/.test(name))).toHaveLength(44);
  expect(members.filter((name) => /^off[A-Z]/.test(name))).toHaveLength(35);
});

test("arguments go as they are, but for the members that shape theirs", () => {
  const { bridge, sent } = fakeConnection();
  const packet = { sceneNumber: 0 };
  bridge.newProject("Night Shoot");
  bridge.savesTakesImmediately([], { projectPath: "/films/A.qvtr" });
  bridge.voiceEnhancePrompt("gravel");
  bridge.stylesPickReferenceImages(null);
  bridge.startDirectorPipeline(packet);
  bridge.pickupShot(packet);
  expect(sent).toEqual([
    ["project:new", "Night Shoot"],
    ["takes:save-immediately", [], { projectPath: "/films/A.qvtr" }],
    ["voice:enhance-prompt", { rawPrompt: "gravel" }],
    ["styles:pick-reference-images", {}],
    ["video:run-director-pipeline", { sceneNumber: 0 }],
    ["video:run-director-pipeline", { sceneNumber: 0, isPickupShot: true }],
  ]);
  expect(packet).toEqual({ sceneNumber: 0 });
});

test("the last listener of an event wins, four events add theirs up, and some get no payload", () => {
  const { bridge, push } = fakeConnection();
  const heard: unknown[] = [];

  bridge.onTakeReady(() => heard.push("first"));
  bridge.onTakeReady((take) => heard.push(take));
  push("render:take-ready", { sceneNumber: 3 });

  const progress = () => heard.push("progress");
  bridge.onRenderProgress(progress);
  bridge.onRenderProgress(progress);
  push("render:progress", {});
  bridge.offRenderProgress();
  push("render:progress", {});

  bridge.onWorldBuilderFailed((...payload: unknown[]) => heard.push(payload));
  push("world-builder:training-failed", { requestId: "r" });

  expect(heard).toEqual([{ sceneNumber: 3 }, "progress", "progress", []]);
});

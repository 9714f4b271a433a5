import type { Storyboard } from "../../../common/continuity.ts";
import { nameOfTake, type TakeRecord } from "../../../common/takes.ts";
import { captureFrame } from "../../media/capture-frame.ts";
import { frameOf } from "../../media/frame-of.ts";
import { ifSameProject, projectToken } from "../../stores/film.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { beginWithStill } from "../scene/scene-changes.ts";

/** Keeps the frame that the monitor shows, and puts it before the scene as a storyboard of its own. It fails with words
 *  for the film-maker. */
export async function captureMonitorFrame(video: HTMLVideoElement, take: TakeRecord): Promise<void> {
  const { selectedSceneNumber } = useProjectStore.getState();
  const scene = useProductionStore.getState().scenes.find(({ number }) => number === selectedSceneNumber);
  const sceneNumber = scene?.number ?? take.sceneNumber;
  const { imageData } = frameOf(video);
  click();

  const film = projectToken();
  const path = await captureFrame(imageData, sceneNumber, "direct_tab");
  ifSameProject(film, () => {
    if (scene) beginWithStill(sceneNumber, boardOf(path, nameOfTake(take)));
  });
}

function boardOf(imagePath: string, source: string): Storyboard {
  const now = new Date();
  return {
    frames: [
      {
        ...{ index: 0, imagePath, scriptBeat: `Captured from ${source}`, isActive: true },
        description: `Frame captured at ${now.toLocaleTimeString()} from ${source}`,
        generatedAt: now.toISOString(),
      },
    ],
    ...{ chunkCount: 1, planCached: false, skipForPipeline: false },
    generatedAt: now.toISOString(),
    notes: `Captured from ${source}`,
  };
}

/** The sound of a shutter: a burst of noise that dies away. */
function click(): void {
  try {
    const context = new AudioContext();
    const sound = context.createBuffer(1, context.sampleRate * 0.06, context.sampleRate);
    const samples = sound.getChannelData(0);
    for (let i = 0; i < samples.length; i++) {
      samples[i] = (Math.random() * 2 - 1) * Math.exp(-i / (0.08 * samples.length));
    }
    const source = new AudioBufferSourceNode(context, { buffer: sound });
    source.connect(new GainNode(context, { gain: 0.35 })).connect(context.destination);
    source.onended = () => void context.close();
    source.start();
  } catch {
    // A machine without sound takes the picture all the same.
  }
}

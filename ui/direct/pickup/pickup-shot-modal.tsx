import type { SceneElement } from "../../../common/direct/scene-elements.ts";
import { Modal, ModalHeader } from "../../kit/modal.tsx";

/** Where an opening frame can come from. */
export type PickupFrameTab = "capture" | "captures" | "bin" | "generate" | "upload" | "none";

/** A take from which a frame can be grabbed. */
export interface CapturableTake {
  id: string;
  sceneNumber: number;
  takeNumber: number;
  filePath: string;
  fxBadge?: string;
}

interface ShotSettings {
  openingFramePath?: string;
  /** Only Seedance 2.0 ends on a given frame. */
  endingFramePath?: string;
  durationSecs: number;
  /** One of `pickupModelTiers`. */
  videoModel: string;
}

export interface PickupShootRequest extends ShotSettings {
  prompt: string;
}

export interface PickupScriptShootRequest extends ShotSettings {
  selectedText: string;
}

export interface PickupShotModalProps {
  /** The scene that cast, place and script are taken from, and the take belongs to; null without one. It follows the
   *  "Save to" chips. */
  sceneNumber: number | null;
  /** "Ilse Marrow as MARA, Tobin Harrack as JON" */
  castSummary: string;
  sceneTextBlocks: readonly SceneElement[];
  initialPrompt: string;
  initialFramePath: string | null;
  initialFrameTab: PickupFrameTab;
  /** Where the Takes tab starts. */
  sourceVideoPath?: string;
  capturableTakes: readonly CapturableTake[];

  /** Something is being filmed, be it this shot or another. */
  isGenerating: boolean;
  /** Shoot was pressed, and nothing is filmed yet. */
  isStarting: boolean;
  progressPhase: string;
  progressSegment?: { current: number; total: number };
  /** Why the last press of Shoot filmed nothing, or what went wrong. */
  error: string | null;

  onClose: () => void;
  /** Whenever another opening frame or tab is shown. */
  onFrameChange: (path: string | null, tab: PickupFrameTab) => void;
  onShoot: (request: PickupShootRequest) => void;
  onShootFromScript: (request: PickupScriptShootRequest) => void;
  /** Paints an opening frame from the prompt. It fails with words for the film-maker. */
  onGenerateFrame: (prompt: string) => Promise<string>;
}

/** One short extra shot, from a prompt or from a passage of the script. */
export function PickupShotModal({ castSummary, onClose }: PickupShotModalProps) {
  return (
    <Modal label="Pickup Shot" onClose={onClose}>
      <ModalHeader title="⚡ Pickup Shot" subtitle={castSummary} onClose={onClose} />
    </Modal>
  );
}

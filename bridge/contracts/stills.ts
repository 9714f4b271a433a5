import type { Result } from "../../common/result.ts";
import type { Contract } from "./contract.ts";

/** The look of the film, and the pictures that its takes start from. */
export interface StillsContracts extends FaceContracts {
  "production-look:scan-results": Contract<unknown, Record<string, string>>;
  "styles:invalidate-style-cache": Contract<void, Result>;
}

/** New faces in finished takes. */
interface FaceContracts {
  "effects:apply-face-swap": Contract<FaceSwapRequest, Result<{ videoPath: string }>>;
  /** The picture comes as base64 without anything before it. */
  "effects:save-face-capture": Contract<
    { imageBase64: string; projectPath: string },
    Result<{ filePath: string }>
  >;
  "effects:pick-face-image": Contract<void, Result<{ filePath: string }>>;
  "effects:detect-faces": Contract<
    { imageBase64: string },
    Result<{ faces: DetectedFace[]; imageUrl: string }>
  >;
  "effects:detect-gender": Contract<
    { imagePath: string },
    Result<{ gender: "female" | "nonbinary" | "male" | null }>
  >;
}

export interface FaceSwapRequest {
  videoPath: string;
  faceImagePath: string;
  sceneNumber?: number;
  /** The film that gets the new video. */
  projectPath: string;
}

/** In the pixels of the picture that was sent. */
export interface DetectedFace {
  x: number;
  y: number;
  w: number;
  h: number;
  score: number;
}

export interface StillsEvents {
  "effects:face-swap-progress": PhaseMessageEvent;
}

export interface PhaseMessageEvent {
  phase: string;
  message: string;
}

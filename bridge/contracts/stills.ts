import type {
  ConversionActor,
  ConversionLook,
  ConversionResult,
  ProductionLook,
} from "../../common/production-look.ts";
import type { Result } from "../../common/result.ts";
import type { Contract } from "./contract.ts";

/** The look of the film, and the pictures that its takes start from. */
export interface StillsContracts extends CastLookContracts, StyleReferenceContracts, FaceContracts {
  "styles:invalidate-style-cache": Contract<void, Result>;
}

/** The cast in the film's look. They are about the open film unless another one is named. Actors are known by their
 *  folders, as `slugifyName` names them. */
interface CastLookContracts {
  "production-look:convert-all": Contract<ConvertCastRequest, Result<{ results: ConversionResult[] }>>;
  "production-look:check-ready": Contract<
    { actorSlugs?: string[]; styleName: string; projectPath?: string },
    { ready: boolean; missing: string[] }
  >;
  "production-look:get-active": Contract<{ projectPath?: string } | undefined, ProductionLook | null>;
  /** The headshots in the film's look. */
  "production-look:scan-results": Contract<{ projectPath?: string } | undefined, Record<string, string>>;
  "production-look:get-styled-path": Contract<
    { actorSlug: string; styleName: string; projectPath?: string },
    string | null
  >;
  /** Newest first. */
  "production-look:list-versions": Contract<{ actorSlug: string; styleName?: string }, { paths: string[] }>;
}

export interface ConvertCastRequest {
  actors: ConversionActor[];
  styleConfig: ConversionLook & {
    aspectRatio?: string;
    styleRef1?: string;
    styleRef2?: string;
    styleRef3?: string;
    styleRef4?: string;
  };
  projectPath?: string;
  forceRegen?: boolean;
  targetAspectRatio?: string;
}

/** Pictures that show the film's look, in four slots. They are about the open film unless another one is named. */
interface StyleReferenceContracts {
  "styles:pick-reference-image": Contract<
    { slot: number; projectPath?: string },
    Result<{ filePath: string }>
  >;
  "styles:save-reference-image": Contract<
    { slot: number; srcPath: string; projectPath?: string },
    Result<{ filePath: string }>
  >;
  "styles:pick-reference-images": Contract<
    { projectPath?: string } | null | undefined,
    Result<{ saved: { slot: number; filePath: string }[] }>
  >;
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
  "production-look:progress": ProductionLookProgressEvent;
}

/** An actor is being converted; counted from 1. */
export interface ProductionLookProgressEvent {
  current: number;
  total: number;
  actorName: string;
}

export interface PhaseMessageEvent {
  phase: string;
  message: string;
}

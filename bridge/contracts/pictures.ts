import type { Result } from "../../common/result.ts";
import type { Contract, FilmContract } from "./contract.ts";

/** Pictures of a scene: listing, picking, pinning and cropping them, and frames taken from takes. */
export interface PictureContracts {
  "scene:capture-video-frame": Contract<{ sceneNumber: number; imageData: string }, Result<{ path: string }>>;
  "scene:list-opening-frames": Contract<{ sceneNumber: number }, { paths: string[] }>;
  "scene:list-screen-tests": Contract<{ sceneNumber: number; actorName: string }, { paths: string[] }>;
  "scene:list-all-screen-tests": Contract<{ actorName: string }, { byScene: Record<string, string[]> }>;
  "gallery:upload-image": Contract<{ kind: string; sceneNumber: number }, Result<{ path: string }>>;
  "video:extract-reference-frames": Contract<
    { videoPath: string; sceneNumber: number; label?: string; outputDir?: string },
    Result<{ framePaths: string[]; wide: string; mid: string; closeup: string }>
  >;
  "take:extract-reference-frames": Contract<
    { takePath: string; takeId: string; sceneNumber: number },
    Result<{ framePaths: string[] }>
  >;
  "image:pick-file": Contract<void, Result<{ filePath: string }>>;
  "image:pick-files": Contract<void, Result<{ filePaths: string[] }>>;
  "image:save-to-project": Contract<{ srcPath: string }, Result<{ filePath: string }>>;
  /** In place, or with `keepsOriginal` as a new picture of the open film. */
  "image:save-crop": Contract<
    { sourcePath: string; x: number; y: number; width: number; height: number; keepsOriginal?: boolean },
    Result<{ path: string }>
  >;
  "bin:save-scene-image": FilmContract<
    { sceneNumber: number; category: string; srcPath: string; locationName?: string },
    Result<{ pinned: true; path: string }>
  >;
  "bin:list-scene-images": Contract<{ sceneNumber: number | null }, SceneBinImages>;
}

/** Paths of a scene's pictures, by what they are for. */
export interface SceneBinImages {
  keyframes: string[];
  storyboards: string[];
  actors: string[];
  /** What the Create tab made, by the section it was made in. */
  renders: { section: string; paths: string[] }[];
  /** Absent, like `captures`, while no film is open. */
  locations?: string[];
  captures?: string[];
}

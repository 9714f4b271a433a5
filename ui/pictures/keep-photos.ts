import { failure, type Result } from "../../common/result.ts";
import { bridge } from "../bridge.ts";
import { isPicture, pathsOfDroppedFiles } from "../kit/dropped-files.ts";

/** Copies dropped photos into the studio, which crops its own pictures where they lie and must never touch the user's.
 *  Gives the copies that could be made, and why one could not. Other files are passed over. */
export async function keepPhotos(files: File[]): Promise<{ photos: string[]; error?: string }> {
  const paths = await pathsOfDroppedFiles(files.filter(isPicture)).catch((): string[] => []);
  const copies: Result<{ filePath: string }>[] = await Promise.all(
    paths.map((srcPath) => bridge()!.imageSaveToProject({ srcPath }).catch(failure)),
  );
  return {
    photos: copies.flatMap((copy) => (copy.success ? copy.filePath : [])),
    error: copies.flatMap((copy) => (copy.success ? [] : (copy.error ?? [])))[0],
  };
}

/** Lets the user look for photos on the disk, and gives the paths of their copies. */
export async function pickPhotos(isMulti: boolean): Promise<Result<{ filePaths: string[] }>> {
  if (isMulti) return bridge()!.imagePickFiles();
  const picked = await bridge()!.imagePickFile();
  return picked.success ? { success: true, filePaths: [picked.filePath] } : picked;
}

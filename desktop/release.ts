import { createPublicKey, sign, verify } from "node:crypto";
import type { UpdateOffer } from "./desktop.ts";

/** The newest version, as the one document of an update feed tells of it. */
export interface Release extends UpdateOffer {
  /** The address of the program as a compressed tar file, from the feed's own. */
  archive: string;
  sha512: string;
  /** Of the archive, in bytes. */
  size: number;
  /** By the maker's Ed25519 key, in base64. */
  signature: string;
}

export function signRelease(release: Omit<Release, "signature">, privateKey: string): Release {
  return { ...release, signature: sign(null, signedText(release), privateKey).toString("base64") };
}

/** Takes the public key in base64, which is the middle line of its PEM file. */
export function isSigned(release: Release, publicKey: string): boolean {
  const key = createPublicKey({ key: Buffer.from(publicKey, "base64"), format: "der", type: "spki" });
  return verify(null, signedText(release), key, Buffer.from(release.signature ?? "", "base64"));
}

/** With the archive alone, an old version could be offered again as a new one, with all its faults. Without its size, a
 *  download that never ends would fill the disk. */
function signedText({ version, sha512, size }: Omit<Release, "signature">): Buffer {
  return Buffer.from(`${version} ${sha512} ${size}`);
}

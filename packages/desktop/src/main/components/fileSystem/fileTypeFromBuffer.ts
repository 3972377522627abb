import type { DocumentKind } from "@zorvy/constants";
import { getFileKind } from "./fileKinds.ts";

/** Recognises a file by its contents, whatever its name says. */
export async function fileTypeFromBuffer(
  bytes: Uint8Array,
): Promise<{ ext: string; mime: string; kind: DocumentKind | undefined } | undefined> {
  // Few files need this, and the detector knows some hundred types.
  const detector = await import("file-type");
  const type = await detector.fileTypeFromBuffer(bytes);
  return type && { ...type, kind: getFileKind(type.ext) };
}

import type { DocumentKind } from "@zorvy/constants";
import { ArchiveReader, findMainPart } from "@zorvy/core-contracts";

/** Returns the kind of document in the bytes of an archive, or `undefined`. */
export async function detectKind(bytes: Uint8Array): Promise<DocumentKind | undefined> {
  const archive = ArchiveReader.open(bytes);
  return archive.ok ? (await findMainPart(archive.payload))?.kind : undefined;
}

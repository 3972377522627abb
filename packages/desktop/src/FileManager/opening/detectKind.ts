import type { DocumentKind } from "@zorvy/constants";
import { ArchiveReader, findMainPart } from "@zorvy/core-contracts";

/** What kind of document the bytes of an archive hold, if any. */
export async function detectKind(bytes: Uint8Array): Promise<DocumentKind | undefined> {
  const archive = ArchiveReader.open(bytes);
  return archive.ok ? (await findMainPart(archive.payload))?.kind : undefined;
}

import { ArchiveReader, findMainPart } from "@zorvy/core-contracts";
import type { CheckInput } from "@zorvy/desktop-ipc";
import { type FileResult, FileSystem } from "@zorvy/files";
import { ok } from "@zorvy/utils";

/** Returns whether a file is a package of this kind and all its entries are undamaged. */
export async function checkFile({ path, kind }: CheckInput): Promise<FileResult<boolean>> {
  const bytes = await FileSystem.readBuffer(path);
  if (!bytes.ok) return bytes;
  const opened = ArchiveReader.open(bytes.payload);
  if (!opened.ok) return ok(false);
  const archive = opened.payload;
  const isWhole = archive.entries.every((entry) => archive.read(entry).ok);
  return ok(isWhole && (await findMainPart(archive))?.kind === kind);
}

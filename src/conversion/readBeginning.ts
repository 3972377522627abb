import { DocumentKind } from "@zorvy/constants";
import { ArchiveReader, findMainPart, type PackageSnapshot, readPackage } from "@zorvy/core-contracts";
import { FileSystem, type OpenInput } from "@zorvy/desktop";
import { type EncodedValue, encodeValue } from "@zorvy/desktop-ipc";
import { decodeXmlText, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { logger } from "@zorvy/signals";
import type { Chunk } from "@zorvy/zizove";
import { cutShort } from "./cutShort.ts";
import { loadTextImport } from "./loadTextImport.ts";

/** With fewer bytes of XML in its text, or less than twice the beginning's, all of a document is there nearly as soon. */
const LONG = 150_000;

/** The parts that grow with the text. */
const ANNOTATIONS = /^word\/(footnotes|endnotes|comments)\.xml$/;

/**
 * The model of a long text document's first screen. It is only ever looked at, so nothing depends on it: of a file that
 * can't be read there is none, and opening it says why.
 */
export async function readBeginning({
  path,
  flags,
}: Pick<OpenInput, "path" | "flags">): Promise<EncodedValue<Chunk> | undefined> {
  try {
    const bytes = await FileSystem.readBuffer(path);
    const snapshot = bytes.ok && (await readCutShort(bytes.payload));
    if (!snapshot) return undefined;
    const importTextDocument = await loadTextImport(flags);
    return encodeValue(importTextDocument(snapshot).chunk);
  } catch (error) {
    logger.warn("The beginning of a document can't be read", "desktop", { error });
    return undefined;
  }
}

async function readCutShort(bytes: Uint8Array): Promise<PackageSnapshot | undefined> {
  const opened = ArchiveReader.open(bytes);
  if (!opened.ok) return;
  const archive = opened.payload;
  const main = await findMainPart(archive);
  const entryAt = (path: string) => archive.entries.find((entry) => entry.path === path);
  const cut = (path: string) => {
    const whole = archive.readUnchecked(entryAt(path)!);
    return whole.ok ? new TextEncoder().encode(cutShort(decodeXmlText(whole.payload))) : undefined;
  };
  const size = (main?.kind === DocumentKind.DOC && entryAt(main.path)?.inflatedSize) || 0;
  const text = main && size >= LONG && cut(main.path);
  if (!text || text.length > size / 2) return;

  const substitute = (path: string, isXml: boolean) => {
    // The page fetches pictures from the opened file, by their numbers.
    if (!isXml) return new Uint8Array();
    if (path === main.path) return text;
    return ANNOTATIONS.test(path) ? cut(path) : undefined;
  };
  let index = 0;
  const snapshot = await readPackage(bytes, new OoxmlTransformer(), () => ({ t_: "asset", index: index++ }), {
    substitute,
  });
  return snapshot.ok ? snapshot.payload : undefined;
}

import { DocumentKind } from "@zorvy/constants";
import { type PackageSnapshot, readPackage } from "@zorvy/core-contracts";
import { type EncodedValue, encodeValue, type FirstRows } from "@zorvy/desktop-ipc";
import { decodeXmlText, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { logger } from "@zorvy/signals";
import type { Chunk } from "@zorvy/zizove";
import { loadTextImport } from "../opening/loadTextImport.ts";
import type { PackageFile } from "../opening/readPackageFile.ts";
import { truncateDocument } from "./truncateDocument.ts";

/**
 * If the text has fewer bytes of XML, or less than twice those of its beginning, the whole document opens almost as
 * fast.
 */
const LONG = 150_000;

/** The parts that grow with the text. */
const ANNOTATIONS = /^word\/(footnotes|endnotes|comments)\.xml$/;

/**
 * Reads the first screen of a long document: the model of a text, or the `FirstRows` of a workbook. It is only
 * displayed, and nothing else depends on it. Returns undefined for a file that can't be read, because opening it
 * reports the error.
 */
export async function readBeginning(
  file: PackageFile,
  flags?: readonly string[],
): Promise<EncodedValue<Chunk | FirstRows> | undefined> {
  try {
    if (file.mainPart.kind === DocumentKind.XLS) {
      const rows = await (await import("./readFirstRows.ts")).readFirstRows(file.archive);
      return rows && encodeValue(rows);
    }
    const snapshot = await readCutShort(file);
    if (!snapshot) return undefined;
    const importDocument = await loadTextImport(flags);
    return encodeValue(importDocument(snapshot).chunk);
  } catch (error) {
    logger.warn("The beginning of a document can't be read", "desktop", { error });
    return undefined;
  }
}

async function readCutShort({ bytes, archive, mainPart: main }: PackageFile): Promise<PackageSnapshot | undefined> {
  const entryAt = (path: string) => archive.entries.find((entry) => entry.path === path);
  const cut = (path: string) => {
    const whole = archive.readUnchecked(entryAt(path)!);
    return whole.ok ? new TextEncoder().encode(truncateDocument(decodeXmlText(whole.payload))) : undefined;
  };
  const size = entryAt(main.path)?.inflatedSize ?? 0;
  const text = size >= LONG && cut(main.path);
  if (!text || text.length > size / 2) return;

  const substitute = (path: string, isXml: boolean) => {
    // The renderer fetches pictures from the opened file by their indexes.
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

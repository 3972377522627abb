import { DocumentKind } from "@zorvy/constants";
import { type PackageSnapshot, readPackage } from "@zorvy/core-contracts";
import { type EncodedValue, encodeValue, type FirstRows } from "@zorvy/desktop-ipc";
import { decodeXmlText, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { logger } from "@zorvy/signals";
import type { Chunk } from "@zorvy/zizove";
import { loadTextImport } from "../opening/loadTextImport.ts";
import type { PackageFile } from "../opening/readPackageFile.ts";
import { cutShort } from "./cutShort.ts";

/**
 * With fewer bytes of XML in its text, or less than twice the beginning's, all of a document is there nearly as soon.
 */
const LONG = 150_000;

/** The parts that grow with the text. */
const ANNOTATIONS = /^word\/(footnotes|endnotes|comments)\.xml$/;

/**
 * The first screen of a long document: the model of a text, or the `FirstRows` of a workbook. It is only ever looked
 * at, so nothing depends on it: of a file that can't be read there is none, and opening it says why.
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
    return whole.ok ? new TextEncoder().encode(cutShort(decodeXmlText(whole.payload))) : undefined;
  };
  const size = entryAt(main.path)?.inflatedSize ?? 0;
  const text = size >= LONG && cut(main.path);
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

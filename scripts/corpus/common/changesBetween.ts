import { ArchiveReader, FileStructure, packageSnapshot } from "@zorvy/core-contracts";
import { decodeXmlText, isStrictXml, type OOJSON, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { unwrap } from "@zorvy/utils";
import { difference, workbookSpelling } from "./difference.ts";

/**
 * Returns the parts of a workbook whose meaning has changed in the saved file, among those with a relationship to them.
 * With `keepsBytes`, they must be identical byte for byte, unless they are strict.
 */
export function changesBetween(original: Uint8Array, saved: Uint8Array, { keepsBytes = false } = {}): string[] {
  const transformer = new OoxmlTransformer();
  const [before, after] = [partsOf(original), partsOf(saved)];
  const [reachedBefore, reachedAfter] = [reachedIn(before, transformer), reachedIn(after, transformer)];
  const changes = [...reachedAfter].filter((path) => !reachedBefore.has(path)).map((path) => `${path}: new`);
  for (const path of reachedBefore) {
    const [was, is] = [before.get(path)!, after.get(path)];
    if (is && !Buffer.compare(was, is)) continue;
    const [text, savedText] = [decodeXmlText(was), is && decodeXmlText(is)];
    const isList = /\.rels$/i.test(path);
    let change: string | undefined;
    if (savedText === undefined) change = isList && !text.includes("Id=") ? undefined : "gone";
    else if (keepsBytes && !isList && !isStrictXml(text)) change = "other bytes";
    else change = differenceOfTexts(text, savedText, transformer);
    if (change) changes.push(`${path}: ${change}`);
  }
  return changes;
}

/** Ignores the case of paths, because programs write them inconsistently. */
function partsOf(bytes: Uint8Array): Map<string, Uint8Array> {
  const archive = unwrap(ArchiveReader.open(bytes), () => new Error("This is no archive"));
  const parts = new Map<string, Uint8Array>();
  for (const entry of archive.entries) {
    const read = archive.readUnchecked(entry);
    if (read.ok) parts.set(entry.path.toLowerCase(), read.payload);
  }
  return parts;
}

function reachedIn(parts: Map<string, Uint8Array>, transformer: OoxmlTransformer): Set<string> {
  const snapshot = packageSnapshot();
  for (const [path, bytes] of parts) {
    const isStructure = /\.rels$|^\[Content_Types/i.test(path);
    snapshot[path] = isStructure ? transformer.parseXMLWith(decodeXmlText(bytes)) : { t_: "asset" };
  }
  const structure = new FileStructure();
  structure.init(snapshot);
  return new Set(Array.from(structure.iterate(), ({ path }) => path.toLowerCase()));
}

/** Text boxes in VML drawings are often not well-formed, so they are compared as text. */
function differenceOfTexts(before: string, after: string, transformer: OoxmlTransformer): string | undefined {
  const treeOf = (text: string) => asWritten(transformer.parseXMLWith(text));
  const quoted = (text: string) => text.replace(/(?<=<v:textbox[^<>]*[^/]>).*?(?=<\/v:textbox>)/gs, "<![CDATA[$&]]>");
  try {
    return difference(treeOf(before), treeOf(after), workbookSpelling);
  } catch {
    return difference(treeOf(quoted(before)), treeOf(quoted(after)), workbookSpelling);
  }
}

/** Attributes that saving corrects or that only affect how the XML is parsed. */
const corrected = ["count", "uniqueCount", "spans", "mc:Ignorable", "xml:space"];

/**
 * Returns a tree in the form that the program writes: with all cell addresses, without escapes, and without attributes
 * that saving corrects.
 */
function asWritten(element: OOJSON): OOJSON {
  for (const name of corrected) delete element[name];
  for (const [name, value] of Object.entries(element)) {
    if (typeof value === "string" && value.includes("_x")) element[name] = unescapeCharacters(value);
  }
  element.c_ = element.c_?.map(asWritten).filter((child) => !isLeftOut(child, element));
  if (element.t_ === "s:sheetData") addAddresses(element.c_ ?? []);
  return element;
}

/** Whether an element isn't written: the dimension of a sheet, which is computed again, and empty lists. */
function isLeftOut({ t_: tag, c_: children, ...rest }: OOJSON, parent: OOJSON): boolean {
  if (tag === "s:dimension") return parent.t_ === "s:worksheet";
  return /^s:(definedNames|dxfs)$/.test(tag) && !children && !Object.keys(rest).length;
}

/** Replaces the escape sequences of workbooks by their characters. */
export function unescapeCharacters(text: string): string {
  return text.replace(/_x([\da-fA-F]{4})_/g, (_, code) => String.fromCharCode(Number.parseInt(code, 16)));
}

/** Replaces cell addresses by column numbers, and adds missing ones. */
function addAddresses(rows: readonly OOJSON[]): void {
  let number = 0;
  for (const row of rows) {
    row.r = number = Number(row.r ?? number + 1);
    let column = 0;
    for (const cell of row.c_ ?? []) {
      const letters = [...String(cell.r ?? "").replace(/\d+$/, "")];
      cell.r = column = letters.reduce((sum, letter) => sum * 26 + letter.charCodeAt(0) - 64, 0) || column + 1;
    }
  }
}

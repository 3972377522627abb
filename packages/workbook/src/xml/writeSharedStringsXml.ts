/*
 * Turns the list of shared strings back into XML and counts the cells that refer to them. Rich
 * strings are converted to trees before any output, while plain ones are written directly, element
 * by element. Both phases yield regularly, so the caller can do other work in between.
 */
import type { OOJSON, OoxmlTransformer, XmlWriter } from "@zorvy/ooxml-transformer";
import { stopCounter, type Task } from "@zorvy/utils";
import { CellStore } from "../cells/CellStore.ts";
import { kindOfTag } from "../cells/cellEntry.ts";
import { CellKind, type Cells } from "../model/Cells.ts";
import type { StringList } from "../model/StringList.ts";
import { type SharedString, splitIntoPortions } from "../model/sharedStrings.ts";
import { toRaw } from "../nodes/rawNodes.ts";
import { escapeText, hasOuterSpace } from "../nodes/xstring.ts";

/**
 * Generates the part with the shared strings, in steps of a few milliseconds. `count` is the number of cells that
 * use one.
 */
export function* writeSharedStringsXml(
  root: OOJSON,
  items: StringList,
  count: number,
  transformer: OoxmlTransformer,
): Generator<Uint8Array, void> {
  // Keyed by the item object itself. `write` relies on an entry for each item that isn't a plain
  // string, so this loop must finish first.
  const trees = new Map<SharedString, OOJSON>();
  const counter = stopCounter(100);
  for (const item of items) {
    if (typeof item === "string") continue;
    trees.set(item, toRaw("s:CT_Rst", item, "s:si"));
    // An empty chunk only pauses the work and adds nothing to the output.
    if (counter.incStopCounter()) yield new Uint8Array();
  }
  function* write(writer: XmlWriter): Task<void> {
    for (const portion of splitIntoPortions(items)) {
      for (const item of portion) {
        if (typeof item === "string") writePlainText(writer, "s:si", item);
        else writer.tree(trees.get(item)!);
      }
      yield;
    }
  }
  // The new counts must come after `root`, whose own counts from the file may be outdated.
  const parent = { ...root, count, uniqueCount: items.length };
  yield* transformer.parseOOJSONDeferred(parent, { parent, samples: trees.values(), write });
}

/** Writes a shared or inline string without formatting. */
export function writePlainText(writer: XmlWriter, tag: string, text: string): void {
  writer.open(tag);
  writer.open("s:t");
  // Must come between opening the element and writing its text.
  if (hasOuterSpace(text)) writer.attribute("xml:space", "preserve");
  writer.text(escapeText(text));
  writer.close();
  writer.close();
}

/** Returns how many cells of a sheet contain a shared string. */
export function countSharedStrings(cells: Cells): number {
  // Counts uses, not distinct strings: three cells with the same string count as 3.
  let count = 0;
  for (const column of CellStore.partsOf(cells).columns) {
    for (const { tags, length } of column?.blocks ?? []) {
      for (let at = 0; at < length; at++) if (kindOfTag(tags[at]!) === CellKind.SharedString) count++;
    }
  }
  return count;
}

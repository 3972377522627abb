import { runToEnd, type Task } from "@zorvy/utils";
import { CellStore } from "../cells/CellStore.ts";
import type { SpreadsheetModel } from "../model/SpreadsheetModel.ts";
import { StringList } from "../model/StringList.ts";
import type { OpenedWorkbook } from "../package/readSpreadsheetPackage.ts";
import type { SpreadsheetSource } from "../package/SpreadsheetSource.ts";
import type { ModelPath } from "../WorkbookDraft.ts";
import { fromJsonFrame, toJsonFrame } from "./frames.ts";
import { packCells, unpackCells } from "./packCells.ts";
import { packStrings, unpackStrings } from "./packStrings.ts";

/**
 * A part of a workbook that is decoded separately: the cells of a sheet, the shared strings, or further items of an
 * array.
 */
export interface WorkbookPiece {
  readonly kind: "cells" | "strings" | "items";
  readonly path: ModelPath;
  readonly bytes: Uint8Array;
}

/** Values that are parsed from JSON within a few milliseconds. */
const PIECE = 20_000;
const LETTERS_PER_VALUE = 40;

/** Encodes only the model, in steps, so that the renderer isn't blocked. */
export function* packModel(model: SpreadsheetModel): Task<WorkbookPiece[]> {
  const packed = new Map<unknown, Uint8Array>();
  for (const worksheet of model.worksheet) {
    if (worksheet) packed.set(worksheet.sheetData, yield* packCells(worksheet.sheetData));
  }
  packed.set(model.sst.si, yield* packStrings(model.sst.si));
  yield;
  return packWorkbook({ model, source: { snapshot: {}, modelParts: {} } as unknown as SpreadsheetSource }, packed);
}

/** Encodes a workbook in pieces, so that the receiving process is never blocked for long. */
export function packWorkbook(workbook: OpenedWorkbook, packed = new Map<unknown, Uint8Array>()): WorkbookPiece[] {
  const pieces: WorkbookPiece[] = [];
  const path: (string | number)[] = [];
  const add = (kind: WorkbookPiece["kind"], bytes: Uint8Array) => pieces.push({ kind, path: [...path], bytes });
  const addItems = (items: unknown[]) => add("items", toJsonFrame(items));
  /** The size of the values that aren't in a piece yet. */
  let weight = 0;

  /** Returns a value without its large parts, which are added as pieces. */
  function lighten(value: unknown): unknown {
    weight += typeof value === "string" ? 1 + value.length / LETTERS_PER_VALUE : 1;
    if (typeof value !== "object" || !value) return value;
    if (value instanceof CellStore) add("cells", packed.get(value) ?? runToEnd(packCells(value)));
    else if (value instanceof StringList) add("strings", packed.get(value) ?? runToEnd(packStrings(value)));
    else if (Array.isArray(value)) return lightenList(value);
    else return Object.fromEntries(Object.entries(value).map(([key, field]) => [key, lightenAt(key, field)]));
    return null;
  }

  function lightenAt(step: string | number, value: unknown): unknown {
    path.push(step);
    const left = lighten(value);
    path.pop();
    return left;
  }

  function lightenList(list: readonly unknown[]): unknown[] {
    const before = weight;
    let items: unknown[] = [];
    for (const [index, item] of list.entries()) {
      items.push(lightenAt(index, item));
      const isCut = items.length <= index;
      if (weight - before < PIECE && !(isCut && index === list.length - 1)) continue;
      addItems(items);
      items = [];
      weight = before;
    }
    return items;
  }

  addItems([lightenAt(0, workbook)]);
  // A piece must come after the one that contains its parent.
  return pieces.sort((a, b) => a.path.length - b.path.length);
}

export function* unpackWorkbook(pieces: readonly WorkbookPiece[]): Task<OpenedWorkbook> {
  const root: OpenedWorkbook[] = [];
  const find = (path: ModelPath) => path.reduce((holder: any, step) => holder[step], root);
  for (const { kind, path, bytes } of pieces) {
    if (kind === "items") find(path).push(...fromJsonFrame(bytes));
    else
      find(path.slice(0, -1))[path.at(-1)!] =
        kind === "cells" ? yield* unpackCells(bytes) : yield* unpackStrings(bytes);
    yield;
  }
  const { model, source } = root[0]!;
  // JSON has `null` for empty items of an array, and no objects without a prototype.
  for (const byPath of [source.snapshot, source.modelParts]) Object.setPrototypeOf(byPath, null);
  return { model: { ...model, worksheet: model.worksheet.map((sheet) => sheet ?? undefined) }, source };
}

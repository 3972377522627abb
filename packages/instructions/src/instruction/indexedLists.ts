import { isPlainObject } from "@zorvy/utils";
import { type ModelPath, type SpreadsheetModel, valueAt, type WorksheetNode } from "@zorvy/workbook";

/** Represents the index of the sheet in the path of a list that every sheet has. */
const SHEET = -1;
const LAST_BUILT_IN_FORMAT = 163;

/**
 * A list whose items are referred to by number. New items are only added at the end, so that existing numbers stay
 * valid.
 */
export class IndexedList {
  constructor(
    private readonly steps: ModelPath,
    /** The field that contains this number in other nodes. */
    readonly field: string | undefined,
    private readonly isUsed: (model: SpreadsheetModel, key: number, sheet: number) => boolean,
    /** Whether items contain their own number in the same field, regardless of their position. */
    readonly isKeyed = false,
  ) {}

  /** The name of the list in messages. */
  get name(): string {
    return this.steps.join(".");
  }

  toJSON(): string {
    return this.name;
  }

  pathOn(sheet: number): ModelPath {
    return this.steps.map((step) => (step === SHEET ? sheet : step));
  }

  /** Whether a path leads to one of its items. */
  holds(path: ModelPath): boolean {
    return path.length === this.steps.length + 1 && this.steps.every((step, at) => step === SHEET || step === path[at]);
  }

  keyOf(item: unknown, index: number): number {
    return this.isKeyed ? (item as Record<string, number>)[this.field!]! : index;
  }

  find(items: readonly unknown[], key: number): unknown {
    return this.isKeyed ? [...items].find((item, index) => this.keyOf(item, index) === key) : items.at(key);
  }

  /** Returns the number for an item that is appended: `wanted` if it is available. */
  freeKey(items: readonly unknown[], wanted: number): number {
    if (!this.isKeyed) return items.length;
    return this.find(items, wanted)
      ? Math.max(LAST_BUILT_IN_FORMAT, ...items.map((item, index) => this.keyOf(item, index))) + 1
      : wanted;
  }

  /** Whether the item at a path is the last one and isn't used. */
  canDrop(model: SpreadsheetModel, path: ModelPath): boolean {
    const items = valueAt(model, path.slice(0, -1)) as readonly unknown[] | undefined;
    const index = Number(path.at(-1));
    return (
      index >= 0 && index + 1 === items?.length && !this.isUsed(model, this.keyOf(items[index], index), Number(path[1]))
    );
  }
}

export const SHARED_STRINGS = new IndexedList(["sst", "si"], undefined, (model, index) =>
  someSheet(model, ({ sheetData }) => sheetData.highestString >= index),
);

/** Referred to by `s` of cells and rows. */
export const CELL_FORMATS = new IndexedList(["styleSheet", "cellXfs", "xf"], "style", (model, index) =>
  someSheet(model, ({ sheetData, cols }) => sheetData.highestStyle >= index || names(cols, "style", index)),
);

export const NOTE_AUTHORS = new IndexedList(
  ["worksheet", SHEET, "comments", "authors", "author"],
  "authorId",
  (model, index, sheet) => names(model.worksheet[sheet]!.comments.commentList, "authorId", index),
);

function partOfFormats(steps: ModelPath, field: string, isKeyed = false): IndexedList {
  const isUsed = ({ styleSheet: { cellXfs, cellStyleXfs, cellStyles } }: SpreadsheetModel, key: number) =>
    names([cellXfs, cellStyleXfs, cellStyles], field, key);
  return new IndexedList(["styleSheet", ...steps], field, isUsed, isKeyed);
}

export const INDEXED_LISTS: readonly IndexedList[] = [
  SHARED_STRINGS,
  CELL_FORMATS,
  partOfFormats(["fonts", "font"], "fontId"),
  partOfFormats(["fills", "fill"], "fillId"),
  partOfFormats(["borders", "border"], "borderId"),
  partOfFormats(["cellStyleXfs", "xf"], "xfId"),
  partOfFormats(["numFmts", "numFmt"], "numFmtId", true),
  new IndexedList(["styleSheet", "dxfs", "dxf"], "dxfId", (model, index) =>
    someSheet(model, ({ conditionalFormatting, autoFilter, sortState, tableParts }) =>
      names([conditionalFormatting, autoFilter, sortState, tableParts], "dxfId", index),
    ),
  ),
  NOTE_AUTHORS,
];

/** Returns the indexed list that contains the item at a path, or `undefined`. */
export function indexedListAt(path: ModelPath): IndexedList | undefined {
  return INDEXED_LISTS.find((list) => list.holds(path));
}

function someSheet({ worksheet }: SpreadsheetModel, test: (sheet: WorksheetNode) => boolean): boolean {
  return worksheet.some((sheet) => sheet && test(sheet));
}

/** Whether a field with this name has the value `key`, at any depth of `value`. */
function names(value: unknown, field: string, key: number): boolean {
  if (Array.isArray(value)) return value.some((item) => names(item, field, key));
  return isPlainObject(value) && (value[field] === key || names(Object.values(value), field, key));
}

import { isPlainObject } from "@zorvy/utils";
import { type ModelPath, type SpreadsheetModel, valueAt, type WorksheetNode } from "@zorvy/workbook";

/** Where in a list's path the sheet stands, for one that each sheet has. */
const SHEET = -1;
const LAST_BUILT_IN_FORMAT = 163;

/** A list whose items other nodes name by a number. It grows only at its end, so that no number changes its meaning. */
export class IndexedList {
  constructor(
    private readonly steps: ModelPath,
    /** The field in which nodes have that number. */
    readonly field: string | undefined,
    private readonly isUsed: (model: SpreadsheetModel, key: number, sheet: number) => boolean,
    /** Its items have their number in the same field, and their place doesn't count. */
    readonly isKeyed = false,
  ) {}

  /** What it is called where it is sent. */
  get name(): string {
    return this.steps.join(".");
  }

  toJSON(): string {
    return this.name;
  }

  pathOn(sheet: number): ModelPath {
    return this.steps.map((step) => (step === SHEET ? sheet : step));
  }

  /** Whether a path is that of one of its items. */
  holds(path: ModelPath): boolean {
    return path.length === this.steps.length + 1 && this.steps.every((step, at) => step === SHEET || step === path[at]);
  }

  keyOf(item: unknown, index: number): number {
    return this.isKeyed ? (item as Record<string, number>)[this.field!]! : index;
  }

  find(items: readonly unknown[], key: number): unknown {
    return this.isKeyed ? [...items].find((item, index) => this.keyOf(item, index) === key) : items.at(key);
  }

  /** The number for an item that is appended, and would like to keep the one that it had. */
  freeKey(items: readonly unknown[], wanted: number): number {
    if (!this.isKeyed) return items.length;
    return this.find(items, wanted)
      ? Math.max(LAST_BUILT_IN_FORMAT, ...items.map((item, index) => this.keyOf(item, index))) + 1
      : wanted;
  }

  /** Whether the item at a path is the last one, and nothing names it. */
  canDrop(model: SpreadsheetModel, path: ModelPath): boolean {
    const items = valueAt(model, path.slice(0, -1)) as readonly unknown[] | undefined;
    const index = Number(path.at(-1));
    return (
      index >= 0 && index + 1 === items?.length && !this.isUsed(model, this.keyOf(items[index], index), Number(path[1]))
    );
  }
}

export const STRINGS = new IndexedList(["sst", "si"], undefined, (model, index) =>
  someSheet(model, ({ sheetData }) => sheetData.highestString >= index),
);

/** Cells and rows name them in `s`. */
export const CELL_FORMATS = new IndexedList(["styleSheet", "cellXfs", "xf"], "style", (model, index) =>
  someSheet(model, ({ sheetData, cols }) => sheetData.highestStyle >= index || names(cols, "style", index)),
);

export const AUTHORS = new IndexedList(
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
  STRINGS,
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
  AUTHORS,
];

/** The list of this kind that a path leads to an item of. */
export function indexedListAt(path: ModelPath): IndexedList | undefined {
  return INDEXED_LISTS.find((list) => list.holds(path));
}

function someSheet({ worksheet }: SpreadsheetModel, test: (sheet: WorksheetNode) => boolean): boolean {
  return worksheet.some((sheet) => sheet && test(sheet));
}

/** Whether any node in a value has this number in such a field. */
function names(value: unknown, field: string, key: number): boolean {
  if (Array.isArray(value)) return value.some((item) => names(item, field, key));
  return isPlainObject(value) && (value[field] === key || names(Object.values(value), field, key));
}

import { extractFormulaPaths } from "@zorvy/formulas";
import { type CellPath, containsCell, limitRangeToGrid, type RangePath, rangeOf } from "@zorvy/ranges";
import { cellFormatAt, cellsOfReference, storedTextAt } from "@zorvy/sheet-operations";
import { logger } from "@zorvy/signals";
import { CellKind, type SpreadsheetModel, walkChanges } from "@zorvy/workbook";

/** A cell that has changed, its place counted from the first of its range. */
export interface BundleCell {
  readonly row: number;
  readonly col: number;
  readonly value: string | null;
  readonly cellType: "n" | "str" | "b" | "e";
  readonly numFmt?: string;
}

/** What those who import a range have to know of an edit. Its bounds are counted from 1. */
export interface RangeBundle {
  readonly bounds: Readonly<Record<"startRow" | "startCol" | "endRow" | "endCol", number>>;
  readonly cells: readonly BundleCell[];
  readonly recursionIndex: number;
  readonly isRangeMissing?: boolean;
}

export type RangeBundles = Readonly<Record<string, readonly RangeBundle[]>>;

/** An edit of this workbook, or what calculation has made of one. */
export interface SourceChange {
  readonly before: SpreadsheetModel;
  readonly model: SpreadsheetModel;
  /** Over how many other spreadsheets it has come. */
  readonly recursionIndex?: number;
}

/** Spreadsheets can import from each other in a ring. */
const LONGEST_CHAIN = 5;
const MOST_CLEARED_CELLS = 500_000;
const NO_BOUNDS = { startRow: 0, startCol: 0, endRow: 0, endCol: 0 };

/** The ranges of this workbook that other spreadsheets import, by their texts or names. */
export class SourceRanges {
  #keys: readonly string[] = [];
  /** Those whose importers know that they are gone. */
  #missing: ReadonlySet<string> = new Set();
  /** What the importers will know once an edit is confirmed. */
  #announced: { readonly bundleId: string; readonly missing: ReadonlySet<string> } | undefined;

  /** The server tells which ranges of this workbook other workbooks import. */
  register(keys: readonly string[]): void {
    this.#keys = keys;
  }

  /** The server has taken an edit. */
  confirm(bundleId: string): void {
    if (this.#announced?.bundleId === bundleId) this.#missing = this.#announced.missing;
  }

  /**
   * What goes with an edit for those who import from here. Until it is confirmed, the next ones begin with its
   * `before`.
   */
  getRangeBundles(bundleId: string, change: SourceChange): RangeBundles | undefined {
    const { before, model, recursionIndex = 0 } = change;
    if (!this.#keys.length) return undefined;
    if (recursionIndex > LONGEST_CHAIN) {
      const additional = { incomingRecursionIndex: recursionIndex };
      logger.warn("[ImportRange] Recursion threshold exceeded, skipping rangeBundles", "service", { additional });
      return undefined;
    }
    const missing = new Set<string>();
    const changed = changedCellsOf(change);
    const bundles: Record<string, readonly RangeBundle[]> = {};
    for (const key of this.#keys) {
      const path = rangeNamed(model, key);
      const isKnownAsMissing = this.#missing.has(key);
      const former = isKnownAsMissing ? undefined : rangeNamed(before, key);
      const found: (RangeBundle | undefined)[] = [];
      if (path) {
        const isMoved = former?.join() !== path.join();
        const cells = isMoved ? allCellsOf(change, path, former) : (changed.get(path[0]) ?? []).filter(isInside(path));
        // One that has come back is there again, even if it is empty.
        if (cells.length || !former) found.push(bundleOf(model, path, cells, recursionIndex));
      } else {
        missing.add(key);
        if (former) found.push(clearingBundle(before, former, recursionIndex));
        if (!isKnownAsMissing) found.push({ bounds: NO_BOUNDS, cells: [], recursionIndex, isRangeMissing: true });
      }
      const sent = found.filter((bundle) => bundle !== undefined);
      if (sent.length) bundles[key] = sent;
    }
    this.#announced = { bundleId, missing };
    return Object.keys(bundles).length ? bundles : undefined;
  }
}

/** The cells that a text means: an address with its sheet, or a defined name. */
function rangeNamed(model: SpreadsheetModel, text: string): RangePath | undefined {
  const path = cellsOfReference(model, 0, extractFormulaPaths(text)[0]);
  return path && [path[0], ...limitRangeToGrid(rangeOf(path))];
}

function changedCellsOf({ before, model }: SourceChange): ReadonlyMap<number, CellPath[]> {
  const changed = new Map<number, CellPath[]>();
  model.worksheet.forEach((sheet, index) => {
    const former = before.worksheet[index];
    if (!sheet || !former || sheet.sheetData === former.sheetData) return;
    const cells: CellPath[] = [];
    walkChanges(former.sheetData, sheet.sheetData, (row, column) => void cells.push([index, row, column]));
    changed.set(index, cells);
  });
  return changed;
}

/** The cells of a range that has come back or holds others now, with those that are empty since. */
function allCellsOf({ before, model }: SourceChange, path: RangePath, former: RangePath | undefined): CellPath[] {
  const cells = new Map(cellsIn(model, path).map((cell) => [cell.join(), cell]));
  for (const [, row, column] of former ? cellsIn(before, former) : []) {
    const cell: CellPath = [path[0], row - former![1] + path[1], column - former![2] + path[2]];
    if (isInside(path)(cell)) cells.set(cell.join(), cell);
  }
  return [...cells.values()];
}

function cellsIn({ worksheet }: SpreadsheetModel, path: RangePath): CellPath[] {
  const cells: CellPath[] = [];
  worksheet[path[0]]!.sheetData.walk(rangeOf(path), (row, column) => void cells.push([path[0], row, column]));
  return cells;
}

function isInside(path: RangePath) {
  return ([, row, column]: CellPath) => containsCell(rangeOf(path), row, column);
}

function bundleOf(
  model: SpreadsheetModel,
  path: RangePath,
  cells: readonly CellPath[],
  recursionIndex: number,
): RangeBundle {
  const toCell = (cell: CellPath): BundleCell => {
    const [sheet, row, column] = cell;
    const kind = model.worksheet[sheet]!.sheetData.kindAt(row, column);
    const place = { row: row - path[1], col: column - path[2] };
    if (kind <= CellKind.Blank) return { ...place, value: null, cellType: "n" };
    const { formatCode: numFmt } = cellFormatAt(model, cell);
    const cellType =
      kind === CellKind.Number ? "n" : kind === CellKind.Boolean ? "b" : kind === CellKind.Error ? "e" : "str";
    const text = storedTextAt(model, cell);
    const value = cellType === "b" ? (text === "TRUE" ? "1" : "0") : text;
    return { ...place, value, cellType, ...(numFmt !== "General" && { numFmt }) };
  };
  return { bounds: boundsOf(path), cells: cells.map(toCell), recursionIndex };
}

/** Empties a range where it is imported, so that nothing of it is left there should it come back. */
function clearingBundle(model: SpreadsheetModel, path: RangePath, recursionIndex: number): RangeBundle | undefined {
  const cells = cellsIn(model, path);
  if (cells.length > MOST_CLEARED_CELLS) {
    const additional = { rangePath: path, cellsCount: cells.length, maxCells: MOST_CLEARED_CELLS };
    logger.warn("Incoming range phantom-clear bundle skipped: exceeds max cell count", "common", { additional });
    return undefined;
  }
  if (!cells.length) return undefined;
  const emptied = cells.map(([, row, column]): BundleCell => {
    return { row: row - path[1], col: column - path[2], value: null, cellType: "n" };
  });
  return { bounds: boundsOf(path), cells: emptied, recursionIndex };
}

function boundsOf([, top, left, bottom, right]: RangePath): RangeBundle["bounds"] {
  return { startRow: top + 1, startCol: left + 1, endRow: bottom + 1, endCol: right + 1 };
}

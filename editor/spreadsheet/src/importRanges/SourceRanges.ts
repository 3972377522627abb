import { extractFormulaPaths } from "@zorvy/formulas";
import { type CellPath, containsCell, limitRangeToGrid, type RangePath, rangeOf } from "@zorvy/ranges";
import { cellFormatAt, cellsOfReference, storedTextAt } from "@zorvy/sheet-operations";
import { logger } from "@zorvy/signals";
import { CellKind, type SpreadsheetModel, walkChanges } from "@zorvy/workbook";

/** A changed cell, relative to the first cell of its range. */
export interface BundleCell {
  readonly row: number;
  readonly col: number;
  readonly value: string | null;
  readonly cellType: "n" | "str" | "b" | "e";
  readonly numFmt?: string;
}

/** The changes of an edit in an imported range. The bounds start at 1. */
export interface RangeBundle {
  readonly bounds: Readonly<Record<"startRow" | "startCol" | "endRow" | "endCol", number>>;
  readonly cells: readonly BundleCell[];
  readonly recursionIndex: number;
  readonly isRangeMissing?: boolean;
}

export type RangeBundles = Readonly<Record<string, readonly RangeBundle[]>>;

/** An edit of this workbook, or the results of a calculation. */
export interface SourceChange {
  readonly before: SpreadsheetModel;
  readonly model: SpreadsheetModel;
  /** The number of workbooks that the data has passed through. */
  readonly recursionIndex?: number;
}

/** Workbooks can import from each other in a circle, so longer chains are cut off. */
const MAX_CHAIN_LENGTH = 5;
const MAX_CLEARED_CELLS = 500_000;
const NO_BOUNDS = { startRow: 0, startCol: 0, endRow: 0, endCol: 0 };

/** The ranges of this workbook that other workbooks import, by their text or name. */
export class SourceRanges {
  #keys: readonly string[] = [];
  /** The ranges that the importing workbooks know to be missing. */
  #missing: ReadonlySet<string> = new Set();
  /** The missing ranges that will be known once an edit is confirmed. */
  #announced: { readonly bundleId: string; readonly missing: ReadonlySet<string> } | undefined;

  /** Sets the ranges that other workbooks import, as reported by the server. */
  register(keys: readonly string[]): void {
    this.#keys = keys;
  }

  /** Called when the server has accepted an edit. */
  confirm(bundleId: string): void {
    if (this.#announced?.bundleId === bundleId) this.#missing = this.#announced.missing;
  }

  /**
   * Returns the changes of an edit by imported range. Until the edit is confirmed, the next calls must use the same
   * `before`.
   */
  getRangeBundles(bundleId: string, change: SourceChange): RangeBundles | undefined {
    const { before, model, recursionIndex = 0 } = change;
    if (!this.#keys.length) return undefined;
    if (recursionIndex > MAX_CHAIN_LENGTH) {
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
        // A range that exists again is sent even if it is empty.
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

/** Returns the range that a text refers to: an address with a sheet, or a defined name. */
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

/** Returns all cells of a range that exists again or has moved, including those that are now empty. */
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

/** Clears an imported range, so that no old values remain if it exists again later. */
function clearingBundle(model: SpreadsheetModel, path: RangePath, recursionIndex: number): RangeBundle | undefined {
  const cells = cellsIn(model, path);
  if (cells.length > MAX_CLEARED_CELLS) {
    const additional = { rangePath: path, cellsCount: cells.length, maxCells: MAX_CLEARED_CELLS };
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

import { AI_FUNCTION, normalizeFormula } from "@zorvy/formulas";
import { SheetOp } from "@zorvy/instructions";
import {
  boundingRange,
  type CellPath,
  intersectRanges,
  isSingleCell,
  limitRangeToGrid,
  mergeRanges,
  type Range,
  type RangePath,
  rangeOf,
  toA1Text,
} from "@zorvy/ranges";
import { groupBy, ok, type Result } from "@zorvy/utils";
import { type CellNode, CellStore, inheritedStyleAt, type NodeRecord, type RichTextNode } from "@zorvy/workbook";
import { findArrayFormulas } from "../areas/findArrayFormulas.ts";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import { intersectsTable, requireNoPivotTable, tableNameFor } from "../areas/tablesAndPivotTablesOf.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { writeCells } from "../context/writeCells.ts";
import type { PictureAsset } from "../drawings/drawings.ts";
import { cellFormatOf, styleAt } from "../styles/cellFormat.ts";
import { findOrAdd } from "../styles/findOrAdd.ts";
import { cellsWithoutContent, clearOverwrittenArrays } from "./emptyCells.ts";
import { getFormulaNumberFormatStyle, isFormatWithoutDecimals } from "./getFormulaNumberFormatStyle.ts";
import { requireFittingFormulas, requireFittingText } from "./requireFittingContent.ts";
import { findTableHeaders } from "./updateTableHeaders.ts";
import { updateTableTexts } from "./updateTableTexts.ts";

/** A formula with its "=", in the English form that is stored. */
export interface FormulaValue {
  readonly formula: string;
  /**
   * Whether the cell keeps its number format even if it has none. Otherwise the cell then gets a number format that
   * suits the formula.
   */
  readonly keepsStyle?: boolean;
  /** The text that the user typed. The cell shows it if the formula is invalid. */
  readonly typed?: string | undefined;
}

/** An error value, by its English name. */
export interface ErrorValue {
  readonly error: string;
}

/** A picture that fills the cell. Other programs show an error instead. */
export interface PictureValue {
  readonly picture: PictureAsset;
  /**
   * A name that no other picture has in any workbook. Cells with the same name share the picture, so the name is the
   * hash of the bytes if they are known.
   */
  readonly name: string;
}

/**
 * The possible values of a cell. A string is stored as text even if it looks like a number, and an empty string empties
 * the cell.
 */
export type CellValue = number | boolean | string | NodeRecord<RichTextNode> | FormulaValue | ErrorValue | PictureValue;

export interface CellEntry {
  readonly path: CellPath;
  /** The number of cells that get the value, from this cell downwards. The default is 1. */
  readonly height?: number;
  readonly value: CellValue;
  /** Replaces the style of the cell. */
  readonly style?: number;
}

export type ValueRefusal =
  "part-of-array" | "formula-in-table-header" | "formula-too-long" | "in-pivot-table" | "text-too-long";

/** Writes a value or a formula into a cell. A formula has no result until it is calculated. */
export function setCellValueWithType(
  context: InstructionContext,
  path: CellPath,
  value: CellValue,
  style?: number,
): Result<undefined, ValueRefusal> {
  return setCellValues(context, [{ path, value, style }]);
}

/**
 * Writes values and formulas into many cells, with one instruction for each sheet. Undoing this is much faster if
 * `isRectangle` says that the cells fill a rectangle.
 */
export function setCellValues(
  context: InstructionContext,
  entries: readonly CellEntry[],
  { isRectangle = false } = {},
): Result<undefined, ValueRefusal> {
  for (const [sheet, group] of groupBy(entries, ({ path }) => path[0])) {
    const places = group.map(rangeOfEntry);
    const area: RangePath = [sheet, ...boundingRange(places)!];
    for (const range of findArrayFormulas(context.model, area).length ? mergeRanges(places) : []) {
      const released = clearOverwrittenArrays(context, [sheet, ...range]);
      if (!released.ok) return released;
    }
    for (const range of requireNoPivotTable(context, area).ok ? [] : mergeRanges(places)) {
      const allowed = requireNoPivotTable(context, [sheet, ...range]);
      if (!allowed.ok) return allowed;
    }
    const headers = findTableHeaders(context.model, area);
    const isInHeader = (entry: CellEntry) => headers.some(({ range }) => intersectRanges(range, rangeOfEntry(entry)));
    if (group.some((entry) => isFormula(entry.value) && isInHeader(entry))) return refuse("formula-in-table-header");

    const cells = new CellStore();
    for (const { path, height = 1, value, style } of group) {
      const fitting = requireFittingText(value);
      if (!fitting.ok) return fitting;
      const [, top, col] = path;
      const content = isFormula(value) ? value : toContent(context, value);
      for (let row = top; row < top + height; row++) {
        const cell = toCell(context, [sheet, row, col], content, style);
        // Avoids filling whole rows or columns with empty cells.
        if (!isRectangle || Object.keys(cell).length > 0) cells.setCell(row, col, cell);
      }
    }
    const fitting = requireFittingFormulas(cells);
    if (!fitting.ok) return fitting;
    if (isRectangle) context.add({ t: SheetOp.UpdateCells, path: area, rows: cells });
    else writeCells(context, sheet, cells);
    updateTableTexts(context, area);
  }
  return ok();
}

/** Writes an array formula that fills the given range. */
export function setArrayFormula(
  context: InstructionContext,
  path: RangePath,
  formula: string,
  typed?: string,
): Result<undefined, ValueRefusal | "array-in-table" | "array-in-merge"> {
  const [sheet] = path;
  const range = limitRangeToGrid(rangeOf(path));
  if (!isSingleCell(range) && mergeIndexOf(context.worksheet(sheet)).intersects(range)) return refuse("array-in-merge");
  if (!isSingleCell(range) && intersectsTable(context, path)) return refuse("array-in-table");
  if (findTableHeaders(context.model, path).length) return refuse("formula-in-table-header");
  const released = clearOverwrittenArrays(context, path);
  if (!released.ok) return released;
  const allowed = requireNoPivotTable(context, path);
  if (!allowed.ok) return allowed;

  const [row, col] = range;
  const style = styleAt(context.worksheet(sheet), row, col);
  const cell = toFormulaCell(context, [sheet, row, col], { formula, typed }, style);
  const isValid = cell.f && cell.f.validation_ !== false;
  // Writes the whole range, so that undoing also removes the results from cells that were empty before.
  const { left: cells } = cellsWithoutContent(context, path);
  cells.setCell(row, col, isValid ? { ...cell, f: { ...cell.f!, t: "array", ref: toA1Text(range) } } : cell);
  const fitting = requireFittingFormulas(cells);
  if (!fitting.ok) return fitting;
  context.add({ t: SheetOp.UpdateCells, path, rows: cells });
  updateTableTexts(context, path);
  return ok();
}

function rangeOfEntry({ path: [, row, col], height = 1 }: CellEntry): Range {
  return [row, col, row + height - 1, col];
}

/** Returns the new cell. Only the style of the old cell is kept, not its metadata or picture. */
function toCell(context: InstructionContext, path: CellPath, value: CellNode | FormulaValue, style?: number): CellNode {
  const [sheet, row, col] = path;
  const worksheet = context.worksheet(sheet);
  const own = style ?? styleAt(worksheet, row, col);
  const cell = "formula" in value ? toFormulaCell(context, path, value, own) : { s: own, ...value };
  const { s, ...content } = cell;
  const inherited = inheritedStyleAt(worksheet, row, col);
  return s === inherited && (s === 0 || !(cell.v || cell.f)) ? content : cell;
}

function toContent(context: InstructionContext, value: Exclude<CellValue, FormulaValue>): CellNode {
  if (typeof value === "boolean") return { t: "b", v: { v_: value ? "1" : "0" } };
  if (typeof value === "number")
    return Number.isFinite(value) ? { v: { v_: `${value}` } } : { t: "e", v: { v_: "#NUM!" } };
  if (typeof value === "object" && "error" in value) return { t: "e", v: { v_: value.error } };
  if (typeof value === "object" && "picture" in value) {
    addCellPicture(context, value);
    return { t: "e", v: { v_: "#VALUE!" }, zorvyVm: value.name };
  }
  return value === "" ? {} : { t: "s", v: { v_: `${findOrAdd(context, "si", value)}` } };
}

function addCellPicture(context: InstructionContext, { picture: { content, ...kind }, name }: PictureValue): void {
  const { richData } = context.model.zorvyRichData;
  if (richData[name]) return;
  const entry = { asset: { id: "", content, ...kind }, name: "", index: Object.keys(richData).length };
  context.update(["zorvyRichData", "richData"], name, entry);
}

function toFormulaCell(
  context: InstructionContext,
  [sheet, row, col]: CellPath,
  { formula: text, keepsStyle, typed = text }: FormulaValue,
  style: number,
): CellNode {
  const { value, valid, hadAtInOriginalFormula, isMiscounted } = normalizeFormula(
    text,
    tableNameFor(context, [sheet, row, col], text),
  );
  if (!valid) return { s: style, t: "e", f: { v_: typed.replace(/^=/, ""), validation_: false }, v: { v_: typed } };
  const formula = value.replace(/^=/, "");
  // Keeps the link to the other file and the answer of the AI when a formula is edited. The calculation checks whether
  // they still match the formula.
  const { importRangeUuid, ai, aiUuid } = context.worksheet(sheet).sheetData.cell(row, col) ?? {};
  const s = keepsStyle ? style : getFormulaNumberFormatStyle(context, sheet, formula, style);
  const takenFormat_ = s === style ? undefined : cellFormatOf(context.model.styleSheet, s).formatCode;
  return {
    s,
    f: {
      v_: formula,
      ...(isMiscounted && { isMiscounted_: true }),
      ...(takenFormat_ && isFormatWithoutDecimals(takenFormat_) && { takenFormat_ }),
    },
    importRangeUuid,
    ...(formula.includes(`${AI_FUNCTION}(`) && { ai, aiUuid }),
    ...(hadAtInOriginalFormula && { potentialImplicitIntersection: true }),
  };
}

function isFormula(value: CellValue): value is FormulaValue {
  return typeof value === "object" && "formula" in value;
}

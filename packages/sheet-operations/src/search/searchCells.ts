import { formatKindOf, numberFormatterOf, separatorsOf } from "@zorvy/formulas";
import { createTextFinder, foldText } from "@zorvy/i18n";
import { type CellPath, limitRangeToGrid, type Range, type RangePath, rangeOf } from "@zorvy/ranges";
import type { Task } from "@zorvy/utils";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { findArrayFormulas } from "../areas/findArrayFormulas.ts";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import { unfilteredRows } from "../lines/filteredRows.ts";
import { cellFormatOf, styleAt } from "../styles/cellFormat.ts";
import { getCellEditText } from "../typing/getCellEditText.ts";
import { displayedTextAt, localFormatCode, type NumberFormat } from "../values/displayedTextAt.ts";
import { storedTextAt } from "../values/storedTextAt.ts";

export interface SearchQuery {
  readonly text: string;
  readonly isCaseSensitive: boolean;
  /** The ranges to search, in order. */
  readonly paths: readonly RangePath[];
  /** Returns the number format that a conditional format applies to a cell. */
  readonly ruleFormatAt?: (cell: CellPath) => NumberFormat | undefined;
}

/** A cell that contains the search text. */
export interface SearchMatch {
  /** The cell, or its whole merged range. */
  readonly path: RangePath;
  /** Whether the text is the result of a formula, which can't be replaced. */
  readonly isFormula: boolean;
}

/** Number of rows that are searched between two pauses. */
const SLICE = 500;

/**
 * Finds text in the displayed text and in the text for editing of cells, row by row. Filtered-out rows are skipped,
 * because changes don't apply to them.
 */
export function* searchCells(model: SpreadsheetModel, query: SearchQuery, locale: string): Task<SearchMatch[]> {
  const matches: SearchMatch[] = [];
  if (!query.text) return matches;
  const hasText = cellTest(model, query, locale);
  for (const path of query.paths) {
    const [sheet] = path;
    const worksheet = model.worksheet[sheet];
    const used = worksheet?.sheetData.usedArea;
    if (!used) continue;
    const [top, left, bottom, right] = limitRangeToGrid(rangeOf(path));
    const merges = mergeIndexOf(worksheet);
    const matchAt = (row: number, col: number): SearchMatch | undefined => {
      if (!hasText(sheet, row, col)) return undefined;
      const range: Range = merges.at(row, col)?.range ?? [row, col, row, col];
      // Cells that a merged range covers aren't visible.
      if (range[0] !== row || range[1] !== col) return undefined;
      const isFormula =
        !!worksheet.sheetData.formulaAt(row, col) || findArrayFormulas(model, [sheet, row, col, row, col]).length > 0;
      return { path: [sheet, ...range], isFormula };
    };
    for (const [first, last] of unfilteredRows(worksheet, [top, Math.min(bottom, used[2])])) {
      for (let row = first; row <= last; row += SLICE) {
        const found: SearchMatch[] = [];
        const visit = (row: number, col: number) => {
          const match = matchAt(row, col);
          if (match) found.push(match);
        };
        worksheet.sheetData.walk([row, left, Math.min(row + SLICE - 1, last), right], visit, { byColumns: true });
        matches.push(...found.sort((a, b) => a.path[1] - b.path[1] || a.path[2] - b.path[2]));
        yield;
      }
    }
  }
  return matches;
}

type Finder = (sheet: number, row: number, col: number) => boolean;
type NumberFinder = (value: number) => boolean | undefined;

/** Returns a function that tests a cell. Shared strings are only compared once. */
function cellTest(
  model: SpreadsheetModel,
  { text, isCaseSensitive, ruleFormatAt }: SearchQuery,
  locale: string,
): Finder {
  // Digits and separators need no case folding.
  const isPlain = /^[\d.,]+$/.test(text);
  const find = createTextFinder(text, !isCaseSensitive);
  const has = (shown: string) => (isPlain ? shown.includes(text) : find(shown) >= 0);
  // The result for each shared string: 0 if unknown, 1 if it doesn't match, 2 if it does.
  const shared = new Uint8Array(model.sst.si.length);
  const numbers = new Map<number, NumberFinder>();
  const { decimal } = separatorsOf(locale);
  const date1904 = model.workbook.workbookPr?.date1904 ?? false;

  /**
   * Returns a function that tests a number with this style. Its result is `undefined` for dates and times, which have
   * another form for editing.
   */
  const finderOf = (style: number): NumberFinder => {
    const format = cellFormatOf(model.styleSheet, style);
    const kind = formatKindOf(format.formatCode);
    if (kind === "date" || kind === "time") return () => undefined;
    if (!canShowLetters(format.formatCode, text)) return () => false;
    const formatter = numberFormatterOf(localFormatCode(format, locale), { locale, date1904 });
    return (value) => {
      const stored = `${value}`;
      if (has(stored.replace(".", decimal))) return true;
      // The general format shows short numbers unchanged.
      const isShown = format.numFmtId === 0 && stored.length <= 11 && !stored.includes("e");
      return !isShown && has(formatter(value).value);
    };
  };

  return (sheet, row, col) => {
    const worksheet = model.worksheet[sheet]!;
    const cells = worksheet.sheetData;
    const kind = cells.kindAt(row, col);
    if (kind === CellKind.Blank) return false;
    const cell: CellPath = [sheet, row, col];
    const ruleFormat = ruleFormatAt?.(cell);
    if (ruleFormat && has(displayedTextAt(model, cell, locale, ruleFormat))) return true;
    if (kind === CellKind.SharedString) {
      const index = cells.numberAt(row, col);
      return (shared[index] ||= has(storedTextAt(model, cell)) ? 2 : 1) === 2;
    }
    if (kind !== CellKind.Number) return has(displayedTextAt(model, cell, locale));
    const style = styleAt(worksheet, row, col);
    let find = numbers.get(style);
    if (!find) numbers.set(style, (find = finderOf(style)));
    return (
      find(cells.numberAt(row, col)) ??
      (has(displayedTextAt(model, cell, locale)) ||
        (!cells.formulaAt(row, col) && has(getCellEditText(model, cell, locale))))
    );
  };
}

/**
 * Quickly excludes numbers from searches for words, unless their format contains the same characters. Date formats can
 * show any.
 */
function canShowLetters(formatCode: string, text: string): boolean {
  const code = foldText(formatCode, true);
  const letters = foldText(text, true).match(/\p{L}/gu) ?? [];
  return /[dmyhs]/.test(code) || letters.every((letter) => letter === "e" || code.includes(letter));
}

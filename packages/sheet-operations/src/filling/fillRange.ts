import { calendarDayOf, calendarUnitOf, dayNumberOf, formatKindOf, START_OF_1904 } from "@zorvy/formulas";
import { type CellPath, limitRangeToGrid, type RangePath, rangeOf } from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import { CellKind, richTextAt, type SpreadsheetModel } from "@zorvy/workbook";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import { buildClipboardRange, type PasteRefusal } from "../clipboard/buildClipboardRange.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { unfilteredRows } from "../lines/filteredRows.ts";
import { cellFormatAt } from "../styles/cellFormat.ts";
import { type CellEntry, setCellValues, type ValueRefusal } from "../values/setCellValues.ts";
import { storedTextAt } from "../values/storedTextAt.ts";
import { continueTexts } from "./continueTexts.ts";
import { TimeSeriesPredictor } from "./TimeSeriesPredictor.ts";

/** Significant digits of a number in a cell. */
const DIGITS = 15;
/** Months between consecutive dates, by the smallest unit that their format shows. */
const MONTHS = { d: 0, m: 1, y: 12 } as const;

/**
 * Fills a range from the cells at one of its ends, like the fill handle. Numbers, dates, times and text such as
 * "Monday" or "Part 1" are continued if their steps are equal. Everything else is copied repeatedly, and so is a single
 * number.
 */
export function fillRange(
  context: InstructionContext,
  srcPath: RangePath,
  dstPath: RangePath,
): Result<undefined, PasteRefusal | ValueRefusal> {
  const [sheet] = srcPath;
  const [source, target] = [limitRangeToGrid(rangeOf(srcPath)), limitRangeToGrid(rangeOf(dstPath))];
  const isDown = source[0] !== target[0] || source[2] !== target[2];
  const isBackwards = isDown ? target[0] < source[0] : target[1] < source[1];
  const worksheet = context.worksheet(sheet);
  const [along, across] = isDown ? [0, 1] : [1, 0];
  const linesBetween = (first: number, last: number) =>
    (isDown ? unfilteredRows(worksheet, [first, last]) : [[first, last] as const]).flatMap(([from, to]) =>
      Array.from({ length: to - from + 1 }, (_, at) => from + at),
    );
  const inOrder = (lines: number[]) => (isBackwards ? lines.reverse() : lines);
  const known = inOrder(linesBetween(source[along]!, source[along + 2]!));
  const wanted = inOrder(
    isBackwards
      ? linesBetween(target[along]!, source[along]! - 1)
      : linesBetween(source[along + 2]! + 1, target[along + 2]!),
  );
  const pathAt = (line: number, other: number): CellPath => (isDown ? [sheet, line, other] : [sheet, other, line]);

  const entries: CellEntry[] = [];
  const merges = mergeIndexOf(worksheet);
  // Cells that a merged range covers aren't part of the series.
  const isCovered = ([, row, col]: CellPath) => {
    const { range } = merges.at(row, col) ?? {};
    return !!range && (range[0] !== row || range[1] !== col);
  };
  for (let other = source[across]!; other <= source[across + 2]!; other++) {
    const paths = known.map((line) => pathAt(line, other));
    const covered = paths.map(isCovered);
    const next = continuationOf(
      context,
      paths.filter((_, at) => !covered[at]),
      isBackwards,
    );
    const lines = wanted.filter((_, at) => !covered[at % known.length]);
    if (next) for (const [at, line] of lines.entries()) entries.push({ path: pathAt(line, other), value: next(at) });
  }
  const copied = buildClipboardRange(context, srcPath, dstPath, { drag: true });
  if (!copied.ok) return copied;
  return entries.length ? setCellValues(context, entries) : ok();
}

/** Returns a function for the values that continue a series of cells, or `undefined` if they aren't a series. */
function continuationOf(
  { model, host }: InstructionContext,
  paths: readonly CellPath[],
  isBackwards: boolean,
): ((at: number) => number | string) | undefined {
  const [first] = paths;
  if (!first) return undefined;
  const texts = paths.map((path) => plainTextAt(model, path));
  if (texts.every((text) => text !== undefined)) return continueTexts(texts, isBackwards, host.locale);
  const values: number[] = [];
  for (const [sheet, row, col] of paths) {
    const cells = model.worksheet[sheet]!.sheetData;
    if (cells.kindAt(row, col) !== CellKind.Number || cells.formulaAt(row, col)) return undefined;
    values.push(cells.numberAt(row, col));
  }
  const { formatCode } = cellFormatAt(model, first);
  const kind = formatKindOf(formatCode);
  if (kind === "time") {
    const predictor = new TimeSeriesPredictor(!isBackwards);
    for (const value of values) predictor.addValue(value);
    const count = values.length;
    const step = predictor.predict(1);
    // The predictor returns each value only once, so they are stored.
    const said = [step];
    return step === undefined
      ? undefined
      : (at) => {
          while (said.length <= at) said.push(predictor.predict(1));
          return Number(said[at] ?? values[at % count]);
        };
  }
  if (values.length === 1 && kind !== "date") return undefined;
  if (kind === "date") {
    const { date1904 = false } = model.workbook.workbookPr ?? {};
    const months = continueMonths(values, date1904, MONTHS[calendarUnitOf(formatCode)] * (isBackwards ? -1 : 1));
    if (months) return months;
  }
  const step = values.length > 1 ? values[1]! - values[0]! : isBackwards ? -1 : 1;
  const at = (index: number) => Number((values[0]! + step * index).toPrecision(DIGITS));
  if (values.some((value, index) => at(index) !== Number(value.toPrecision(DIGITS)))) return undefined;
  return (index) => at(values.length + index);
}

/**
 * Continues dates that are an equal number of months apart, which includes quarters and years. The day stays the same,
 * or is the last one of a shorter month. A single date continues by `usualStep` months. Returns `undefined` for other
 * dates.
 */
function continueMonths(
  values: readonly number[],
  date1904: boolean,
  usualStep: number,
): ((at: number) => number) | undefined {
  const start = date1904 ? START_OF_1904 : 0;
  const time = values[0]! - Math.floor(values[0]!);
  const days = values.map((value) => calendarDayOf(Math.floor(value) + start));
  const [first = 0, second = first + usualStep] = days.map(([year, month]) => year * 12 + month);
  if (second === first) return undefined;
  const day = Math.max(...days.map((date) => date[2]));
  const areLast = days.every(([year, month, own]) => own === daysIn(year * 12 + month));
  const at = (index: number) => {
    const month = first + (second - first) * index;
    const own = areLast ? daysIn(month) : Math.min(day, daysIn(month));
    return dayNumberOf(Math.floor(month / 12), month % 12, own) - start + time;
  };
  return values.every((value, index) => at(index) === value) ? (index) => at(values.length + index) : undefined;
}

function daysIn(month: number): number {
  const [year, own] = [Math.floor(month / 12), month % 12];
  return dayNumberOf(year, own + 1, 1) - dayNumberOf(year, own, 1);
}

/** Returns the text of a cell if it isn't a formula or rich text. */
function plainTextAt(model: SpreadsheetModel, path: CellPath): string | undefined {
  const [sheet, row, col] = path;
  const cells = model.worksheet[sheet]!.sheetData;
  const isText = [CellKind.SharedString, CellKind.InlineString].includes(cells.kindAt(row, col));
  return isText && !cells.formulaAt(row, col) && !richTextAt(model, path) ? storedTextAt(model, path) : undefined;
}

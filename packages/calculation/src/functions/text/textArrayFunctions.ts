/*
 * Joins, cuts, splits and prints text for formulas whose arguments may be single values or grids.
 * Delimiters are first flattened to a list of strings, which `join` uses in rotation, while
 * `cutAt` and `splitText` compile it to one regular expression. Errors are passed on as returned
 * values, so each step checks for a `FormulaError` before it continues. The functions under
 * `contextual` receive the `CallContext` first, because `toText` needs it to convert values.
 */
import { caseInsensitivePattern } from "@zorvy/i18n";
import { ArrayValue } from "../../values/ArrayValue.ts";
import { toText } from "../../values/convert.ts";
import { CALC_ERROR, FormulaError, NA_ERROR, VALUE_ERROR } from "../../values/FormulaError.ts";
import { toGrid } from "../../values/grids.ts";
import type { Scalar, Value, ValueGrid } from "../../values/Value.ts";
import type { CallContext, FunctionGroup } from "../FunctionImplementation.ts";
import { MAX_CHARACTERS, toResultText } from "./toResultText.ts";

type Values = Scalar | ValueGrid;

function join(context: CallContext, delimiter: Values, ignoresEmpty: boolean, values: Values[]): Value {
  // Delimiters are converted before any value is read, so an error in a delimiter takes precedence
  // over one in the values.
  const delimiters = textsOf(context, delimiter);
  if (delimiters instanceof FormulaError) return delimiters;
  let joined = "";
  let count = 0;
  let error: FormulaError | undefined;
  const add = (value: Scalar) => {
    const text = toText(value, context);
    if (text instanceof FormulaError) error = text;
    else if (text !== "" || !ignoresEmpty) {
      // The delimiter belongs to the gap before an item. With {"-","+"}, the second item gets
      // index 0, the third index 1, and the fourth index 0 again.
      if (count > 0) joined += delimiters[(count - 1) % delimiters.length];
      joined += text;
      // Counts the items instead of testing whether `joined` is empty, so that a leading empty
      // text that is kept is still followed by a delimiter.
      count++;
    }
    // Text that is too long can't become short enough again, so `true` ends the visit of this
    // grid. `toResultText` then turns the text into an error.
    return error !== undefined || joined.length > MAX_CHARACTERS;
  };
  for (const value of values) {
    const grid = toGrid(value);
    // `walk` may leave out empty cells, which is only right if they add nothing. Otherwise each
    // empty cell needs its own delimiter, and `eachItem` visits it. An array can pass empty items
    // to `walk` too, so `add` still checks for them.
    if (ignoresEmpty) grid.walk(add);
    else eachItem(grid, add);
  }
  return error ?? toResultText(joined);
}

/** Visits all items, including empty cells, until `visit` returns `true`. */
function eachItem(grid: ValueGrid, visit: (value: Scalar) => boolean): void {
  for (let row = 0; row < grid.rows; row++) {
    for (let column = 0; column < grid.columns; column++) if (visit(grid.at(row, column))) return;
  }
}

function textsOf(context: CallContext, values: Values): string[] | FormulaError {
  const texts: string[] = [];
  let error: FormulaError | undefined;
  eachItem(toGrid(values), (value) => {
    const text = toText(value, context);
    if (text instanceof FormulaError) error = text;
    else texts.push(text);
    return error !== undefined;
  });
  return error ?? texts;
}

/** Returns a regular expression that matches any of the delimiters. */
function delimiterPattern(context: CallContext, delimiters: Values, ignoresCase: boolean): RegExp | FormulaError {
  const texts = textsOf(context, delimiters);
  if (texts instanceof FormulaError) return texts;
  // Characters like "." and "|" are escaped to match literally. Alternatives are tried in the
  // given order, so with {"a","ab"} the text "ab" is cut after "a".
  const source = texts.map((text) => text.replace(/[.*+?^${}()|[\]\\]/g, "\\$&")).join("|");
  // `matchAll` throws without the "g" flag. Case is handled within the pattern instead of by the
  // "i" flag, which doesn't know the Turkish pairs of letters.
  return new RegExp(ignoresCase ? caseInsensitivePattern(source) : source, "g");
}

/**
 * Returns the implementation of a function that extracts the text before or after a delimiter. A negative `instance` is
 * counted from the end.
 */
const cutAt =
  (cut: (text: string, start: number, end: number) => string) =>
  (
    context: CallContext,
    text: string,
    delimiter: Values,
    instance = 1,
    matchMode = 0,
    matchEnd = 0,
    ifNotFound: Scalar = NA_ERROR,
  ): Value => {
    // An instance of 0.5 becomes 0 and is refused, and 2.9 means the second match.
    const number = Math.trunc(instance);
    if (number === 0) return VALUE_ERROR;
    const pattern = delimiterPattern(context, delimiter, matchMode === 1);
    if (pattern instanceof FormulaError) return pattern;
    const matches = [...text.matchAll(pattern)];
    // Keeps the start and the end of each match, because the text before a delimiter stops at its
    // start, and the text after it begins at its end.
    const places = matches.map((match) => [match.index, match.index + match[0].length] as const);
    // The edge of the text counts as one more, empty delimiter on the side that is reached last.
    // `TEXTAFTER("abc","x",,,1)` finds the place [3, 3] and returns "".
    if (matchEnd === 1 && number > 0) places.push([text.length, text.length]);
    if (matchEnd === 1 && number < 0) places.unshift([0, 0]);
    // Instance 1 is index 0, and -1 is the last place. In "a-b-c", -1 selects [3, 4], so
    // `TEXTAFTER` returns "c". An instance beyond the matches gives `undefined`, and so
    // `ifNotFound`.
    const place = places.at(number > 0 ? number - 1 : number);
    return place ? cut(text, ...place) : ifNotFound;
  };

function splitText(
  context: CallContext,
  text: string,
  columnDelimiter: Values = null,
  rowDelimiter: Values = null,
  ignoresEmpty = false,
  matchMode = 0,
  padWith: Scalar = NA_ERROR,
): Value {
  if (columnDelimiter === null && rowDelimiter === null) return VALUE_ERROR;
  const patternOf = (delimiter: Values) =>
    delimiter === null ? undefined : delimiterPattern(context, delimiter, matchMode === 1);
  const [betweenRows, betweenColumns] = [patternOf(rowDelimiter), patternOf(columnDelimiter)];
  if (betweenRows instanceof FormulaError) return betweenRows;
  if (betweenColumns instanceof FormulaError) return betweenColumns;
  // Without a pattern, the piece stays whole. "a,,b" with only a row delimiter becomes the rows
  // "a", "" and "b", and `ignoresEmpty` drops the middle one.
  const split = (piece: string, pattern: RegExp | undefined) => {
    const pieces = pattern ? piece.split(pattern) : [piece];
    return ignoresEmpty ? pieces.filter(Boolean) : pieces;
  };
  const rows = split(text, betweenRows).map((row) => split(row, betweenColumns));
  // The 0 covers the case that no rows are left, where `Math.max` would return -Infinity. An array
  // needs at least one item, so a width of 0 becomes an error.
  const columns = Math.max(0, ...rows.map((row) => row.length));
  if (columns === 0) return CALC_ERROR;
  // Rows can differ in length: "a=1;b" gives ["a", "1"] and ["b"], and the missing item is filled
  // with `padWith`.
  return ArrayValue.from(rows.length, columns, (row, column) => rows[row]![column] ?? padWith);
}

/** Converts a value to text or, with `isStrict`, to the notation of formulas. */
function valueToText(context: CallContext, value: Scalar, isStrict: boolean): string {
  // Errors are printed as their code instead of being passed on, so they have to be handled before
  // `toText`.
  if (value instanceof FormulaError) return value.code;
  if (isStrict && typeof value === "string") return `"${value.replaceAll('"', '""')}"`;
  return String(toText(value, context));
}

function arrayToText(context: CallContext, array: Values, format = 0): Value {
  const grid = toGrid(array);
  const isStrict = format === 1;
  if (format !== 0 && !isStrict) return VALUE_ERROR;
  const rows: string[] = [];
  for (let row = 0; row < grid.rows; row++) {
    const texts = Array.from({ length: grid.columns }, (_, column) =>
      valueToText(context, grid.at(row, column), isStrict),
    );
    rows.push(texts.join(isStrict ? "," : ", "));
  }
  // The strict notation keeps the shape, with ";" between rows, as in {1,"a";TRUE,#N/A}. The other
  // one lists all items in a single line.
  return toResultText(isStrict ? `{${rows.join(";")}}` : rows.join(", "));
}

export const textArrayFunctions: FunctionGroup = {
  plain: {
    CONCATENATE: (...texts: string[]) => toResultText(texts.join("")),
  },
  contextual: {
    ARRAYTOTEXT: arrayToText,
    // Ignoring empty values doesn't change the result with an empty delimiter, but lets `join` use
    // `walk`.
    CONCAT: (context, ...values: Values[]) => join(context, "", true, values),
    TEXTAFTER: cutAt((text, _, end) => text.slice(end)),
    TEXTBEFORE: cutAt((text, start) => text.slice(0, start)),
    TEXTJOIN: (context, delimiter: Values, ignoresEmpty: boolean, ...values: Values[]) =>
      join(context, delimiter, ignoresEmpty, values),
    TEXTSPLIT: splitText,
    VALUETOTEXT: (context, value: Scalar, format = 0) =>
      format === 0 || format === 1 ? valueToText(context, value, format === 1) : VALUE_ERROR,
  },
};

/*
 * Evaluates a single formula against a small workbook that exists only in memory, with one sheet
 * and no calculation engine. The given cells are stored in a map by position, and `reader` and
 * `workbook` answer the questions of the evaluator from it. Reading a cell with a formula calls
 * `run` again, so formulas can depend on each other without a prepared order. The result is
 * finally reduced to plain values that tests can compare.
 */
import { fromA1Text, limitRangeToGrid, type Range } from "@zorvy/ranges";
import { EvaluationScope, type FormulaWorkbook } from "../formula/EvaluationScope.ts";
import { evaluateFormula } from "../formula/evaluateFormula.ts";
import { Formula } from "../formula/Formula.ts";
import { parseFormula } from "../formula/parseFormula.ts";
import { loadDistributionFunctions } from "../functions/implementationOf.ts";
import { ArrayValue } from "../values/ArrayValue.ts";
import type { CellReader } from "../values/CellReader.ts";
import { FormulaError } from "../values/FormulaError.ts";
import { Reference } from "../values/Reference.ts";
import type { Scalar } from "../values/Value.ts";

// Importing this module waits until the functions are loaded, so that `calculate` itself can be
// synchronous.
await loadDistributionFunctions();

type Plain = number | string | boolean;

export interface CalculateOptions {
  /**
   * Whether to evaluate a dynamic array formula, like one that is typed now. Otherwise, it is an ordinary formula of an
   * old file.
   */
  readonly isArray?: boolean;
  /** The cell of the formula. */
  readonly cell?: string;
  /**
   * Is passed to the workbook of the formula only. Tests that depend on the global locale set it
   * themselves.
   */
  readonly locale?: string;
  readonly date1904?: boolean;
  /**
   * A serial date whose fraction is the time of day. The default of 45,000.5 is noon, so results
   * that depend on the time stay the same.
   */
  readonly now?: number;
  /** The number format of each row. */
  readonly formatCodes?: readonly string[];
  /**
   * Formulas by name, written without the leading "=", because the text is parsed as it is.
   */
  readonly names?: Readonly<Record<string, string>>;
}

/**
 * Returns the result of a formula with some cells, for tests of functions: `calculate("=A1+B1", { A1: 5, B1: "=A1*2"
 * })`. An error is returned as a string, and an array as rows. Rows of values fill the cells from the named one on.
 */
export function calculate(
  formula: string,
  cells: Readonly<Record<string, Scalar | readonly (readonly Scalar[])[]>> = {},
  options: CalculateOptions = {},
): Plain | Plain[][] {
  const { isArray = true, cell = "Z100", names = {} } = options;
  const contents = new Map<string, Scalar>();
  for (const [name, value] of Object.entries(cells)) {
    const [top, left] = fromA1Text(name)!;
    // A single value is treated as a block of one cell, while `B2: [[1, 2]]` fills B2 and C2.
    const rows = Array.isArray(value) ? (value as Scalar[][]) : [[value as Scalar]];
    rows.forEach((row, r) => row.forEach((item, c) => contents.set(`${top + r},${left + c}`, item)));
  }

  const run = (text: string, row: number, column: number, isArray: boolean): Scalar | ArrayValue => {
    const node = parseFormula(text.slice(1), row, column);
    if (!node) return FormulaError.of("#ERROR!");
    // Each evaluation gets its own scope, because a nested one moves to another cell while the
    // outer one is still running.
    const scope = new EvaluationScope(workbook);
    scope.moveTo(0, row, column);
    return evaluateFormula(new Formula(node), scope, isArray);
  };
  const valueAt = (_sheet: number, row: number, column: number): Scalar => {
    const content = contents.get(`${row},${column}`) ?? null;
    if (typeof content !== "string" || !content.startsWith("=")) return content;
    // Formulas in cells are evaluated as ordinary ones, and anew at each read, because results
    // aren't stored.
    return run(content, row, column, false) as Scalar;
  };
  const places = [...contents.keys()].map((key) => key.split(",").map(Number) as [number, number]);
  // `walk` has to visit cells row by row, but the cells may be named in any order.
  places.sort((a, b) => a[0] - b[0] || a[1] - b[1]);

  // Results are kept by the function that made them, then by range. The cells don't change during
  // a call, so nothing has to be cleared.
  const derived = new Map<unknown, Map<string, unknown>>();
  const reader: CellReader = {
    valueAt,
    walk(sheet, range, visit) {
      const [top, left, bottom, right] = limitRangeToGrid(range);
      for (const [row, column] of places) {
        if (row < top || row > bottom || column < left || column > right) continue;
        // Formulas are evaluated before the test for `null`, so cells that are given as `null` are
        // never visited.
        const value = valueAt(sheet, row, column);
        if (value !== null && visit(value, row, column)) return;
      }
    },
    lastCell: () => [Math.max(-1, ...places.map(([row]) => row)), Math.max(-1, ...places.map(([, column]) => column))],
    derived(cells, make) {
      const made = derived.get(make) ?? new Map<string, unknown>();
      const key = cells.range.join();
      // Asks `has`, so that a result of `undefined` is also made only once.
      if (!made.has(key)) made.set(key, make(cells));
      derived.set(make, made);
      return made.get(key) as ReturnType<typeof make>;
    },
  };
  const workbook: FormulaWorkbook = {
    reader,
    locale: options.locale ?? "en",
    date1904: options.date1904 ?? false,
    now: options.now ?? 45_000.5,
    random: Math.random,
    sheetNames: ["Sheet1"],
    sheetNamed: (name) => (name === "sheet1" ? 0 : undefined),
    valuesOfFile: () => undefined,
    definedName(name) {
      // Only the names of the options are converted to lower case, so `name` has to arrive in
      // lower case.
      const text = Object.entries(names).find(([other]) => other.toLowerCase() === name)?.[1];
      const node = text === undefined ? undefined : parseFormula(text, 0, 0);
      return node && new Formula(node);
    },
    tableCells: () => undefined,
    spillRange: () => undefined,
    follow() {},
    formulaAt: (_sheet, row, column) => {
      const content = contents.get(`${row},${column}`);
      return typeof content === "string" && content.startsWith("=") ? content : undefined;
    },
    fileName: "Book.xlsx",
    cellFormatAt: (_sheet, row) => ({
      formatCode: options.formatCodes?.[row] ?? "General",
      horizontal: "right",
      isLocked: true,
    }),
    columnWidthAt: () => 8,
    findPivotCell: () => undefined,
    isRowHidden: () => false,
    isRowFiltered: () => false,
    // Looks for the function names in the text of the formula. A cell without content becomes
    // "undefined", which doesn't match.
    isSubtotal: (_sheet, row, column) => /SUBTOTAL|AGGREGATE/.test(String(contents.get(`${row},${column}`))),
    resolve(text) {
      // The prefix can be dropped because there is only one sheet.
      const range: Range | undefined = fromA1Text(text.replace(/^Sheet1!/i, ""));
      return range && new Reference(reader, 0, range);
    },
  };

  const [row, column] = fromA1Text(cell)!;
  const result = run(formula, row, column, isArray);
  if (!(result instanceof ArrayValue)) return toPlain(result);
  // An array of one item counts as a single value, so tests needn't care which of the two a
  // function returns.
  if (result.rows * result.columns === 1) return toPlain(result.at(0, 0));
  return Array.from({ length: result.rows }, (_, r) =>
    Array.from({ length: result.columns }, (_, c) => toPlain(result.at(r, c))),
  );
}

function toPlain(value: Scalar): Plain {
  // An error can't be told from a text with the same characters afterwards.
  return value instanceof FormulaError ? value.code : value!;
}

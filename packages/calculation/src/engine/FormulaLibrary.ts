import { FormulaScanner, RowPattern } from "@zorvy/formulas";
import { Formula } from "../formula/Formula.ts";
import { parseFormula } from "../formula/parseFormula.ts";
import { FormulaError } from "../values/FormulaError.ts";

/** The limit after which the cache is cleared. */
const MAX_FORMULAS = 100_000;

/**
 * Parses each formula once, however many cells use it: in relative form, the formulas of a column of sums are the same.
 */
export class FormulaLibrary {
  readonly #formulas = new Map<string, Formula>();
  /** The last returned formula. The next request is usually for the same formula in the row below. */
  #last: { readonly formula: Formula; readonly pattern?: RowPattern | undefined } | undefined;

  /** Returns the formula with this text (without "=") in a cell. An invalid one returns "#ERROR!". */
  get(text: string, row: number, column: number): Formula {
    const { pattern } = this.#last ?? {};
    if (pattern?.column === column && pattern.textIn(row) === text) return this.#last!.formula;
    const formula = this.#find(text, row, column);
    // A pattern is only useful if the formula is repeated.
    this.#last = { formula, pattern: formula === this.#last?.formula ? RowPattern.of(text, row, column) : undefined };
    return formula;
  }

  #find(text: string, row: number, column: number): Formula {
    const key = relativeForm(text, row, column);
    let formula = this.#formulas.get(key);
    if (!formula) {
      formula = new Formula(parseFormula(text, row, column) ?? { type: "value", value: FormulaError.of("#ERROR!") });
      if (this.#formulas.size >= MAX_FORMULAS) this.#formulas.clear();
      this.#formulas.set(key, formula);
    }
    return formula;
  }
}

/** Returns the text with relative addresses replaced by distances. */
function relativeForm(text: string, row: number, column: number): string {
  let form = "";
  let copied = 0;
  for (const scanner = new FormulaScanner(text); scanner.next(); ) {
    const { address } = scanner;
    if (!address) continue;
    const { path, absMap } = address;
    form += text.slice(copied, scanner.bodyStart);
    for (let at = 0; at < 4; at++) {
      const origin = at % 2 ? column : row;
      const isRelative = absMap[at] === "" && path[at]! >= 0;
      form += isRelative ? `[${path[at]! - origin}` : `$${path[at]}`;
      // A range with one cell differs from a reference to the cell.
      if (at === 1 && scanner.type === "cell") break;
    }
    if (scanner.secondPrefix) form += `!${scanner.secondPrefix.reference}!`;
    copied = scanner.end;
  }
  return copied === 0 ? text : form + text.slice(copied);
}

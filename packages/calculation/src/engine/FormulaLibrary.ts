import { FormulaScanner, RowPattern } from "@zorvy/formulas";
import { Formula } from "../formula/Formula.ts";
import { parseFormula } from "../formula/parseFormula.ts";
import { FormulaError } from "../values/FormulaError.ts";

/** Texts that nobody asks for any more go all at once. */
const MOST_FORMULAS = 100_000;

/** Reads each formula once, however many cells have it: a column of sums is one formula, seen from its cells. */
export class FormulaLibrary {
  readonly #formulas = new Map<string, Formula>();
  /** What was asked for last. The next one is mostly the same in the row below. */
  #last: { readonly formula: Formula; readonly pattern?: RowPattern | undefined } | undefined;

  /** A formula without its "=", as it stands in a cell. One that can't be read gives "#ERROR!". */
  get(text: string, row: number, column: number): Formula {
    const { pattern } = this.#last ?? {};
    if (pattern?.column === column && pattern.textIn(row) === text) return this.#last!.formula;
    const formula = this.#find(text, row, column);
    // One that comes once needs no pattern.
    this.#last = { formula, pattern: formula === this.#last?.formula ? RowPattern.of(text, row, column) : undefined };
    return formula;
  }

  #find(text: string, row: number, column: number): Formula {
    const key = relativeForm(text, row, column);
    let formula = this.#formulas.get(key);
    if (!formula) {
      formula = new Formula(parseFormula(text, row, column) ?? { type: "value", value: FormulaError.of("#ERROR!") });
      if (this.#formulas.size >= MOST_FORMULAS) this.#formulas.clear();
      this.#formulas.set(key, formula);
    }
    return formula;
  }
}

/** The text with distances in place of relative addresses. */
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
      // A range of one cell isn't the same as the cell.
      if (at === 1 && scanner.type === "cell") break;
    }
    if (scanner.secondPrefix) form += `!${scanner.secondPrefix.reference}!`;
    copied = scanner.end;
  }
  return copied === 0 ? text : form + text.slice(copied);
}

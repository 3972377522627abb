import { MAX_ROWS } from "@zorvy/ranges";
import { FormulaScanner } from "../syntax/FormulaScanner.ts";

/**
 * The text of a formula, split at the row numbers that are relative to its own row. Most formulas of a column differ
 * only in these, so comparing them with a pattern is much faster than parsing each one.
 */
export class RowPattern {
  private constructor(
    readonly column: number,
    /** Whether all these references are to the formula's own row and sheet. */
    readonly isOfOwnRow: boolean,
    private readonly pieces: readonly string[],
    private readonly distances: readonly number[],
  ) {}

  /** Returns `undefined` for a formula with a range whose ends could change their order in another row. */
  static of(formula: string, row: number, column: number): RowPattern | undefined {
    const pieces: string[] = [];
    const distances: number[] = [];
    let isOfOwnRow = true;
    let copied = 0;
    for (const scanner = new FormulaScanner(formula); scanner.next(); ) {
      const { address, bodyStart, end, prefix, secondPrefix } = scanner;
      if (!address) continue;
      if (secondPrefix || (address.absMap[0] === "") !== (address.absMap[2] === "")) return undefined;
      if (address.absMap[0] !== "") continue;
      for (const { 0: digits, index } of formula.slice(bodyStart, end).matchAll(/\d+/g)) {
        pieces.push(formula.slice(copied, bodyStart + index));
        distances.push(Number(digits) - 1 - row);
        copied = bodyStart + index + digits.length;
        isOfOwnRow &&= Number(digits) - 1 === row && !prefix;
      }
    }
    return new RowPattern(column, isOfOwnRow, [...pieces, formula.slice(copied)], distances);
  }

  /** Returns the text of the formula in another row, or `undefined` if a reference would leave the sheet. */
  textIn(row: number): string | undefined {
    let text = this.pieces[0]!;
    for (let at = 0; at < this.distances.length; at++) {
      const other = row + this.distances[at]!;
      if (other < 0 || other >= MAX_ROWS) return undefined;
      text += `${other + 1}${this.pieces[at + 1]}`;
    }
    return text;
  }
}

import { MAX_ROWS } from "@zorvy/ranges";
import { FormulaScanner } from "../syntax/FormulaScanner.ts";

/**
 * A formula cut at the rows that it names relative to its own. Those of a column mostly differ by nothing else, so one
 * of them tells the others apart from new ones far more quickly than reading each.
 */
export class RowPattern {
  private constructor(
    readonly column: number,
    /** Whether each of these rows is its own, on its own sheet. */
    readonly isOfOwnRow: boolean,
    private readonly pieces: readonly string[],
    private readonly distances: readonly number[],
  ) {}

  /** Nothing for a formula whose ranges may turn round in another row. */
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

  /** How the formula reads in another row. Nothing if it would leave the sheet. */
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

import { FormulaScanner } from "@zorvy/formulas";
import type { Range } from "@zorvy/ranges";
import { ArrayValue } from "../values/ArrayValue.ts";
import { FormulaError } from "../values/FormulaError.ts";
import type { Scalar } from "../values/Value.ts";

type Item = string | number | boolean | null | { readonly error: string };

/** A result as rows of values. */
type KnownResult = readonly (readonly Item[])[];

/** The known results in a form that can be sent to a worker. */
export type KnownEntries = readonly (readonly [question: string, results: readonly KnownResult[]])[];

/**
 * Results of unsupported functions that other programs have calculated. A result is valid for the values that the
 * formula has read, wherever they are now, so it is found by these values and the text of the formula.
 */
export class KnownResults {
  /** Functions may depend on their own cells, too, so several results for the same question are possible. */
  readonly #results: Map<string, KnownResult[]>;

  constructor(entries: KnownEntries = []) {
    this.#results = new Map(entries.map(([question, results]) => [question, [...results]]));
  }

  get entries(): KnownEntries {
    return [...this.#results];
  }

  add(question: string, result: ArrayValue): void {
    const known = this.#results.get(question) ?? [];
    const [first] = toItems([result.at(0, 0)]);
    if (known.some((other) => isSameItem(other[0]![0]!, first!))) return;
    const rows = Array.from({ length: result.rows }, (_, row) =>
      toItems(result.items.slice(row * result.columns, (row + 1) * result.columns)),
    );
    this.#results.set(question, [...known, rows]);
  }

  /** Returns the result that begins with the shown value or, if there is only one result, that one. */
  find(question: string, shown: Scalar): ArrayValue | undefined {
    const known = this.#results.get(question) ?? [];
    const [item] = toItems([shown]);
    const rows = known.find((other) => isSameItem(other[0]![0]!, item!)) ?? (known.length === 1 ? known[0] : undefined);
    return rows && ArrayValue.from(rows.length, rows[0]!.length, (row, column) => fromItem(rows[row]![column]!));
  }
}

function toItems(values: readonly Scalar[]): Item[] {
  return values.map((value) => (value instanceof FormulaError ? { error: value.code } : value));
}

function fromItem(item: Item): Scalar {
  return typeof item === "object" && item ? FormulaError.parse(item.error) : item;
}

function isSameItem(first: Item, second: Item): boolean {
  return fromItem(first) === fromItem(second);
}

/** Returns the text of a formula without the addresses that change when cells move. */
export function removeAddresses(formula: string): string {
  let text = "";
  for (const scanner = new FormulaScanner(formula); scanner.next(); ) {
    const moves = scanner.address && !scanner.prefix?.workbook;
    text += moves ? `$${scanner.type}` : formula.slice(scanner.start, scanner.end);
  }
  return text;
}

/**
 * Returns a hash of a range's values. Empty cells before the first value are ignored, because they can result from
 * inserted rows.
 */
export function hashRangeValues(
  range: Range,
  walk: (visit: (value: Scalar, row: number, column: number) => void) => void,
): string {
  let [first, second] = [0x811c9dc5, 0x9e3779b9];
  let top = -1;
  walk((value, row, column) => {
    if (top < 0) top = row;
    const text = `${row - top},${column - range[1]},${typeof value},${value instanceof FormulaError ? value.code : value};`;
    for (let at = 0; at < text.length; at++) {
      first = Math.imul(first ^ text.charCodeAt(at), 0x01000193);
      second = Math.imul(second + text.charCodeAt(at), 0x85ebca6b) ^ (second >>> 13);
    }
  });
  return `${(first >>> 0).toString(36)}.${(second >>> 0).toString(36)}`;
}

import { CellKind } from "../model/Cells.ts";
import type { FormulaNode } from "../model/PartNode.ts";
import { type CellEntry, kindOfTag, styleOfTag } from "./cellEntry.ts";

/** The maximum number of rows in a block. Copying one of this size for a change takes a few microseconds. */
export const BLOCK_LENGTH = 1024;

/** The highest indexes of a shared string and of a format that cells use, or -1 if there are none. */
interface HighestIndexes {
  readonly string: number;
  readonly style: number;
}

/** Whether a formula fills a range, like that of an array or a data table. */
export function isArrayFormula(formula: FormulaNode | undefined): boolean {
  return formula?.t === "array" || formula?.t === "dataTable";
}

export const OPTIONAL_TABLES = ["texts", "formulas", "rests"] as const;

/**
 * Consecutive cells of a column. Missing cells have a tag of 0. A block doesn't contain its position, so that it can be
 * moved and shared, and only has the arrays that its cells need.
 */
export class CellBlock {
  length = 0;
  numbers: Float64Array | undefined = undefined;
  texts: CellEntry["text"][] | undefined = undefined;
  formulas: CellEntry["formula"][] | undefined = undefined;
  rests: CellEntry["rest"][] | undefined = undefined;
  mayHaveArrays = false;
  #highest: HighestIndexes | undefined = undefined;

  /** Only `owner` may change the block. */
  constructor(
    readonly owner: object | undefined,
    public tags: Uint32Array,
  ) {}

  /** Calculated once after each change. */
  get highest(): HighestIndexes {
    if (this.#highest) return this.#highest;
    let [string, style] = [-1, -1];
    for (let at = 0; at < this.length; at++) {
      const tag = this.tags[at]!;
      if (kindOfTag(tag) === CellKind.SharedString) string = Math.max(string, this.numbers?.[at] ?? 0);
      style = Math.max(style, styleOfTag(tag) ?? -1);
    }
    return (this.#highest = { string, style });
  }

  entry(at: number): CellEntry {
    return {
      tag: this.tags[at]!,
      number: this.numbers?.[at] ?? 0,
      text: this.texts?.[at],
      formula: this.formulas?.[at],
      rest: this.rests?.[at],
    };
  }

  set(at: number, { tag, number, text, formula, rest }: CellEntry): void {
    if (at >= this.tags.length) this.#grow(Math.min(2 * at + 2, BLOCK_LENGTH));
    if (at >= this.length) this.length = at + 1;
    this.#highest = undefined;
    this.tags[at] = tag;
    if (this.numbers || !Object.is(number, 0)) (this.numbers ??= new Float64Array(this.tags.length))[at] = number;
    if (this.texts || text !== undefined) (this.texts ??= [])[at] = text;
    if (this.rests || rest) (this.rests ??= [])[at] = rest;
    this.setFormula(at, formula);
  }

  setFormula(at: number, formula: CellEntry["formula"]): void {
    if (this.formulas || formula) (this.formulas ??= [])[at] = formula;
    this.mayHaveArrays ||= isArrayFormula(formula);
  }

  /** Returns a copy of the cells from `from` to before `to`. */
  slice(owner: object, from = 0, to = this.length): CellBlock {
    const copy = new CellBlock(owner, new Uint32Array(to - from));
    copy.append(0, this, from, to);
    return copy;
  }

  /** Appends cells of another block at a position after the last own one. */
  append(at: number, source: CellBlock, from: number, to: number): void {
    this.length = at + to - from;
    this.#highest = undefined;
    if (this.length > this.tags.length) this.#grow(this.length);
    this.tags.set(source.tags.subarray(from, to), at);
    if (source.numbers)
      (this.numbers ??= new Float64Array(this.tags.length)).set(source.numbers.subarray(from, to), at);
    this.mayHaveArrays ||= source.mayHaveArrays;
    for (const name of OPTIONAL_TABLES) {
      const items: unknown[] | undefined = source[name];
      for (let index = from; items && index < to; index++) {
        if (items[index] !== undefined) ((this[name] ??= []) as unknown[])[at + index - from] = items[index];
      }
    }
  }

  #grow(capacity: number): void {
    const { tags, numbers } = this;
    (this.tags = new Uint32Array(capacity)).set(tags);
    if (numbers) (this.numbers = new Float64Array(capacity)).set(numbers);
  }
}

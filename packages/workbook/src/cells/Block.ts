import type { FormulaNode } from "../nodes/PartNode.ts";

/** The most rows of a block: copying one for a change takes a few microseconds. */
export const BLOCK_LENGTH = 1024;

/** All that is kept of one cell. */
export interface Entry {
  /** Its kind and format in one number, which is never 0. */
  readonly tag: number;
  readonly number: number;
  readonly text: string | undefined;
  readonly formula: FormulaNode | undefined;
  /** The fields that few cells have. */
  readonly rest: object | undefined;
}

/** Whether a formula fills a range: that of an array, or of a data table. */
export function isArrayFormula(formula: FormulaNode | undefined): boolean {
  return formula?.t === "array" || formula?.t === "dataTable";
}

export const SIDE_TABLES = ["texts", "formulas", "rests"] as const;

/**
 * Cells below each other, with a tag of 0 where one is missing. A block doesn't know where it stands, so that it can move and
 * be shared. It has only the tables that its cells need.
 */
export class Block {
  length = 0;
  tags: Uint32Array;
  numbers: Float64Array | undefined = undefined;
  texts: Entry["text"][] | undefined = undefined;
  formulas: Entry["formula"][] | undefined = undefined;
  rests: Entry["rest"][] | undefined = undefined;
  mayHaveArrays = false;

  /** Only the owner may change the block. */
  constructor(
    readonly owner: object | undefined,
    capacity: number,
  ) {
    this.tags = new Uint32Array(capacity);
  }

  entry(at: number): Entry {
    return {
      tag: this.tags[at]!,
      number: this.numbers?.[at] ?? 0,
      text: this.texts?.[at],
      formula: this.formulas?.[at],
      rest: this.rests?.[at],
    };
  }

  set(at: number, { tag, number, text, formula, rest }: Entry): void {
    if (at >= this.tags.length) this.#grow(Math.min(2 * at + 2, BLOCK_LENGTH));
    if (at >= this.length) this.length = at + 1;
    this.tags[at] = tag;
    if (this.numbers || !Object.is(number, 0)) (this.numbers ??= new Float64Array(this.tags.length))[at] = number;
    if (this.texts || text !== undefined) (this.texts ??= [])[at] = text;
    if (this.formulas || formula) (this.formulas ??= [])[at] = formula;
    if (this.rests || rest) (this.rests ??= [])[at] = rest;
    this.mayHaveArrays ||= isArrayFormula(formula);
  }

  /** A copy of the cells from `from` up to before `to`. */
  slice(owner: object, from = 0, to = this.length): Block {
    const copy = new Block(owner, to - from);
    copy.append(0, this, from, to);
    return copy;
  }

  /** Takes cells of another block, from a place behind its own last one. */
  append(at: number, source: Block, from: number, to: number): void {
    this.length = at + to - from;
    if (this.length > this.tags.length) this.#grow(this.length);
    this.tags.set(source.tags.subarray(from, to), at);
    if (source.numbers)
      (this.numbers ??= new Float64Array(this.tags.length)).set(source.numbers.subarray(from, to), at);
    this.mayHaveArrays ||= source.mayHaveArrays;
    for (const name of SIDE_TABLES) {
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

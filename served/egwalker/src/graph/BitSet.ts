/**
 * Stores one bit per position in 32-bit words. Position 35 is bit 3 of word 1. Reads outside the
 * size give false and writes there do nothing, so callers must grow a set before they use higher
 * positions.
 */
const WORD = 32;

/** A set of small integers. Grows only by `ensureCapacity` and `or`. */
export class BitSet {
  bits: Uint32Array;
  size: number;

  constructor(positions: number) {
    // Rounds up to whole words: 33 positions take two words and give a size of 64.
    this.bits = new Uint32Array(Math.ceil(positions / WORD));
    this.size = WORD * this.bits.length;
  }

  ensureCapacity(positions: number): void {
    if (positions <= this.size) return;
    const { bits } = this;
    this.bits = new Uint32Array(Math.ceil(positions / WORD));
    this.bits.set(bits);
    this.size = WORD * this.bits.length;
  }

  /** Ignores positions beyond the size. */
  set(position: number): void {
    if (this.#has(position)) this.bits[Math.floor(position / WORD)]! |= 1 << (position % WORD);
  }

  reset(position: number): void {
    if (this.#has(position)) this.bits[Math.floor(position / WORD)]! &= ~(1 << (position % WORD));
  }

  get(position: number): boolean {
    return this.#has(position) && (this.bits[Math.floor(position / WORD)]! & (1 << (position % WORD))) !== 0;
  }

  or(other: BitSet): void {
    this.ensureCapacity(other.size);
    for (const [at, word] of other.bits.entries()) this.bits[at]! |= word;
  }

  /** Keeps the bits beyond the size of `other`. */
  and(other: BitSet): void {
    const common = Math.min(this.bits.length, other.bits.length);
    for (let at = 0; at < common; at++) this.bits[at]! &= other.bits[at]!;
  }

  not(): void {
    for (const [at, word] of this.bits.entries()) this.bits[at] = ~word;
    // After `sieve` the size may end inside a word. With a size of 35, `rest` is 3 and the mask is
    // 7, which clears the inverted bits past the end that `countZeros` would otherwise count.
    const rest = this.size % WORD;
    if (rest) this.bits[this.bits.length - 1]! &= 2 ** rest - 1;
  }

  countZeros(): number {
    let ones = 0;
    // Each round clears the lowest set bit, so 12 becomes 8 and then 0, which makes two ones.
    for (let word of this.bits) for (; word; word &= word - 1) ones++;
    return this.size - ones;
  }

  /** Keeps only the positions in `mask`, and renumbers them without gaps. */
  sieve(mask: BitSet): void {
    const kept: number[] = [];
    for (let position = 0; position < mask.size; position++) if (mask.get(position)) kept.push(position);
    const bits = new BitSet(kept.length);
    // With a mask of 0, 2 and 3, the old position 2 becomes 1.
    for (const [at, position] of kept.entries()) if (this.get(position)) bits.set(at);
    this.bits = bits.bits;
    this.size = kept.length;
  }

  #has(position: number): boolean {
    return position >= 0 && position < this.size;
  }
}

import { VError } from "../errors/VError.ts";

const LOWEST = 65; // "A"
const HIGHEST = 122; // "z"

/**
 * Makes an order key that lies strictly between two others, `x` before `y`.
 *
 * A key is a text of the letters "A" to "z", which include the six signs between "Z" and "a". A run of one letter is
 * written as the letter and its length. Inserting at one place again and again therefore makes a run longer, not the
 * key.
 */
export function generateRleKeyBetween(x: string, y: string): string {
  if (!x || !y) throw new VError("Cannot create index near empty string index", { additional: { x, y } });
  const left = new RunReader(x, LOWEST);
  const right = new RunReader(y, HIGHEST);
  const result = new RunWriter();
  for (;;) {
    if (left.count === 0) left.readRun();
    if (right.count === 0) right.readRun();
    const isEnd = left.count === 0 && right.count === 0;
    if (isEnd || right.letter - left.letter >= 2) {
      const [low, high] = isEnd ? [LOWEST, HIGHEST] : [left.letter, right.letter];
      result.add((low + high) >> 1, 1);
      return result.finish();
    }
    // The letters are equal or neighbours: there is no room here, so the left key's letters are taken over.
    const common = Math.min(left.count, right.count) || Math.max(left.count, right.count);
    result.add(left.letter, common);
    left.count = Math.max(0, left.count - common);
    right.count = Math.max(0, right.count - common);
  }
}

class RunReader {
  letter = 0;
  /** How often the letter is still to come; 0 at the end of the key. */
  count = 0;
  private index = 0;

  constructor(
    private readonly key: string,
    private readonly letterAfterEnd: number,
  ) {}

  readRun(): void {
    const { key } = this;
    if (this.index === key.length) {
      this.letter = this.letterAfterEnd;
      return;
    }
    this.letter = key.charCodeAt(this.index++);
    for (; this.index < key.length; this.index++) {
      const digit = key.charCodeAt(this.index) - 48;
      if (digit < 0 || digit > 9) break;
      this.count = this.count * 10 + digit;
    }
    this.count ||= 1;
  }
}

class RunWriter {
  private text = "";
  private letter = 0;
  private count = 0;

  add(letter: number, count: number): void {
    if (letter !== this.letter) this.writeRun();
    this.letter = letter;
    this.count += count;
  }

  finish(): string {
    this.writeRun();
    return this.text;
  }

  private writeRun(): void {
    if (this.count > 0) this.text += String.fromCharCode(this.letter);
    if (this.count > 1) this.text += this.count;
    this.count = 0;
  }
}

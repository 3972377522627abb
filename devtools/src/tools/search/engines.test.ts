/*
 * Checks the three engines against a simple reference built on `split`, over short words of two
 * letters. `LinesController` supplies the text and records matches as "line:offset", the same form
 * that `placesOf` returns.
 */
import { QuickSearchEngine, SearchController, type SteppingEngine } from "@zorvy/document-editor/diagnostics";
import { expect, test } from "vitest";
import { BoyerMooreEngine } from "./BoyerMooreEngine.ts";
import { TwoWayEngine } from "./TwoWayEngine.ts";

/** Searches each line separately, as an editor does with paragraphs. */
class LinesController extends SearchController<string> {
  #line = -1;
  #start = 0;

  constructor(private readonly lines: readonly string[]) {
    super();
  }

  /**
   * Gives `undefined` outside the current line, which equals no pattern character, so a match
   * can't span two lines.
   */
  charAt(offset: number): string | undefined {
    return this.lines[this.#line]?.[this.i - this.#start + offset];
  }

  found(): void {
    this.founded.push(`${this.#line}:${this.i - this.#start}`);
  }

  /**
   * `i` keeps growing across lines. When the pattern no longer fits, the next line is taken to
   * start at the current `i`.
   */
  isAtEnd(): boolean {
    if (this.i + this.patternLength <= this.#start + (this.lines[this.#line]?.length ?? 0)) return false;
    this.#start = this.i;
    return ++this.#line >= this.lines.length;
  }
}

function search(engine: SteppingEngine, lines: readonly string[], pattern: string): readonly string[] {
  const controller = new LinesController(lines);
  controller.use(engine);
  controller.setPattern(pattern);
  controller.searchToEnd();
  return controller.founded;
}

/**
 * Each piece ends where a match begins. For "aa" in "aaaaa", the places are 0 and 2, without
 * overlaps.
 */
function placesOf(pattern: string, lines: readonly string[]): string[] {
  return lines.flatMap((line, number) => {
    const pieces = line.split(pattern).slice(0, -1);
    return pieces.map((_, index) => `${number}:${pieces.slice(0, index + 1).join(pattern).length}`);
  });
}

test("all algorithms find the same matches", () => {
  const words = [""];
  // The loop also visits the words it appends, which yields every word of up to five letters.
  for (const word of words) if (word.length < 5) words.push(`${word}a`, `${word}b`);
  const patterns = words.slice(1);
  const lines = [...patterns.map((word, index) => word.repeat(4) + words.at(-index)! + word.repeat(2)), "", "a", "ab"];
  // The longer patterns are periodic: "ab" becomes "ababa".
  for (const pattern of [...patterns, ...patterns.map((word) => word + word + word[0])]) {
    const expected = placesOf(pattern, lines);
    for (const engine of [new QuickSearchEngine(), new BoyerMooreEngine(), new TwoWayEngine()]) {
      expect(search(engine, lines, pattern), `${engine.constructor.name}: ${pattern}`).toEqual(expected);
    }
  }
});

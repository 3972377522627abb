/*
 * Checks both ways of wrapping with made-up letter widths, so the expected lines don't depend on
 * real fonts.
 */
import { expect, test } from "vitest";
import { type MeasureRange, wrapTextByCharacters, wrapTextByWords } from "./breakLines.ts";

const byCount: MeasureRange = (start, end) => end - start;

test.each<[string, number, string[], string[]]>([
  ["aaa bbb", 4, ["aaa", "bbb"], ["aaa", "bbb"]],
  ["aaa bbb", 7, ["aaa bbb"], ["aaa bbb"]],
  ["abcdefgh", 3, ["abc", "def", "gh"], ["abcdefgh"]],
  ["  ab", 4, ["  ab"], ["ab"]],
  ["a   b  ", 2, ["a", "b"], ["a", "b"]],
  ["   ", 5, [""], []],
  ["", 5, [], []],
  ["ab", 0, ["a", "b"], ["ab"]],
])("%o in %d characters is wrapped anywhere or between words", (text, width, anywhere, words) => {
  // The text is treated as starting at position 10 of a longer one, so the returned indexes are
  // shifted back before slicing.
  const read = (lines: ReturnType<typeof wrapTextByWords>) =>
    lines.map(({ startIndex, endIndex }) => text.slice(startIndex - 10, endIndex - 10));
  expect(read(wrapTextByCharacters(text, width, byCount, 10))).toEqual(anywhere);
  expect(read(wrapTextByWords(text, width, byCount, 10))).toEqual(words);
});

// The whole text is 180 wide for 41 characters, so a line is first guessed to hold 4. From there,
// it grows to ten narrow letters or shrinks to two wide ones.
test("the initial guess from the average width doesn't affect the lines", () => {
  const text = "iiiiiiiiiiiiWWWWWWWWWWWW iiii WW iiiiiiii";
  const widthOf: MeasureRange = (start, end) =>
    [...text.slice(start, end)].reduce((width, letter) => width + (letter === "W" ? 9 : 2), 0);
  const lines = wrapTextByCharacters(text, 20, widthOf);
  expect(lines.map(({ startIndex, endIndex }) => text.slice(startIndex, endIndex))).toEqual([
    "iiiiiiiiii",
    "iiW",
    ..."WWWWWWWWWWWWW".slice(3).match(/WW/g)!,
    "W iiii",
    "WW",
    "iiiiiiii",
  ]);
});

/*
 * Tests how a number becomes text in each format, and how a level's template becomes a label. No
 * document is needed: `lookup` stands in for the styles, with one plain object per level, so each
 * case states the counters and level properties it depends on.
 */
import { describe, expect, it } from "vitest";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { formatNumber } from "./formatNumber.ts";
import { type NumberingLookup, numberingFormat } from "./numberingFormat.ts";

// Letters have no zero, so 52 is "az" and 703 is "aaa", whereas Russian letters repeat: 31 is the
// second of 29 letters, written twice. Roman numerals are empty below 1 and become decimals when
// very large. An unknown format also falls back to decimals.
it.each([
  ["decimal", 7, "7"],
  ["decimalZero", 5, "05"],
  ["decimalZero", 123, "123"],
  ["upperRoman", 1994, "MCMXCIV"],
  ["lowerRoman", 9, "ix"],
  ["upperRoman", 0, ""],
  ["upperRoman", -2, ""],
  ["upperRoman", 1e9, "1000000000"],
  ["lowerLetter", 26, "z"],
  ["lowerLetter", 52, "az"],
  ["lowerLetter", 703, "aaa"],
  ["upperLetter", 28, "AB"],
  ["russianLower", 10, "к"],
  ["russianUpper", 31, "ББ"],
  ["numberInDash", 5, "- 5 -"],
  ["ordinal", 111, "111th"],
  ["ordinal", 102, "102nd"],
  ["hex", 255, "FF"],
  ["bullet", 3, ""],
  ["cardinalText", 3, "3"],
  [undefined, 3, ""],
])("the format %s writes %d as %j", (format, value, text) => {
  expect(formatNumber(value, format)).toBe(text);
});

/** Returns the properties of list levels. The last level is that of the paragraph. */
function lookup(...levels: Snapshot[]): NumberingLookup {
  // Keys are looked up literally, so a dotted path must be a property of its own.
  return (key, level = levels.length - 1) => levels[level]?.[key];
}

/**
 * The template is read as `lvlText`, but the check for symbol fonts reads "lvlText.val", so both
 * are set.
 */
const template = (val: string) => ({ lvlText: { val }, "lvlText.val": val });
const format = (val: string) => ({ numFmt: { val } });

describe("numberingFormat", () => {
  const upper = format("upperRoman");
  // Legal numbering turns outer levels into decimals but leaves the last one as it is, hence
  // "3.b.". Only the first occurrence of a placeholder is replaced. The unknown symbol is on level
  // 4, and 4 % 3 selects the second of three substitute bullets.
  it.each([
    ["%1.%2.", [3, 2], lookup(format("decimal"), { ...format("decimal"), ...template("%1.%2.") }), "3.2."],
    ["each level in its format", [3, 2], lookup(upper, { ...format("lowerLetter"), ...template("%1.%2.") }), "III.b."],
    [
      "legal numbering",
      [3, 2],
      lookup(upper, { ...format("lowerLetter"), ...template("%1.%2."), isLgl: true }),
      "3.b.",
    ],
    ["a placeholder for a deeper level", [3], lookup({ ...format("decimal"), ...template("%1.%2.") }), "3.%2."],
    ["a repeated placeholder", [4], lookup({ ...format("decimal"), ...template("%1-%1") }), "4-%1"],
    ["a custom start", [1], lookup({ ...format("decimal"), ...template("%1)"), start: 5 }), "5)"],
    ["a plain bullet", [1], lookup({ ...format("bullet"), ...template("–") }), "–"],
    ["a symbol", [1], lookup({ ...template("\uF0A8"), "rPr.rFonts.ascii": "Wingdings" }), "\uF0A8"],
    ["an unknown symbol", [1], lookup({ ...template("\uF010"), "rPr.rFonts.ascii": "Wingdings", ilvl: 4 }), "○"],
    [
      "the same character in another font",
      [1],
      lookup({ ...template("\uF0FC"), "rPr.rFonts.ascii": "Arial" }),
      "\uF0FC",
    ],
    ["no template", [1], lookup({ ...format("decimal"), "rPr.rFonts.ascii": "Symbol" }), ""],
    ["no path", [], lookup(template("%1")), ""],
  ])("returns the right label for %s", (_, path, getStyle, label) => {
    expect(numberingFormat(path, getStyle)).toBe(label);
  });
});

/*
 * Checks that the parser reverses `buildFontString`, and how it treats strings that are incomplete
 * or written differently.
 */
import { describe, expect, it } from "vitest";
import { buildFontString } from "./buildFontString.ts";
import { parseFontSizeString, parseFontString } from "./parseFontString.ts";

describe("parseFontString", () => {
  it.each(["Arimo", "Times New Roman", "Кириллица", "1942 report", 'Say "A", or\\B', "Segoe pt"])(
    "reads back a font of the family %s",
    (name) => {
      // The 12 points are written as 16px and converted back. "Segoe pt" ends like a size, but the
      // first match counts.
      const text = buildFontString(name, 12, "italic", "bold", "small-caps", false, true);
      expect(parseFontString(text, false)).toEqual({
        name,
        size: 12,
        style: "italic",
        weight: "bold",
        variant: "small-caps",
      });
    },
  );

  // Without a size, as in "bold Arial", the whole text is read as keywords, so the family stays
  // the default. The weight 700 is ignored as an unknown word.
  it.each([
    ['italic bold 12px "Times New Roman", serif', false, "Times New Roman", 9, "bold"],
    ["bold Arial", true, "Arimo", 11, "bold"],
    ['12pt "Brush Script MT"', false, "Brush Script MT", 12, "normal"],
    ["12pt", true, "Arimo", 16, "normal"],
    ['12pt "TIMES new roman"', false, "Times New Roman", 12, "normal"],
    ["700 12pt Segoe Script", false, "Segoe Script", 12, "normal"],
  ])("parses %s", (text, toPx, name, size, weight) => {
    expect(parseFontString(text, toPx)).toMatchObject({ name, size, weight });
  });

  it("throws for an invalid size", () => {
    expect(() => parseFontString("1e2px Arimo", true)).toThrow("Unsupported font size string");
    // The default size isn't converted, even if pixels are requested.
    expect([parseFontSizeString("", true), parseFontSizeString(".5pt", false)]).toEqual([11, 0.5]);
  });
});

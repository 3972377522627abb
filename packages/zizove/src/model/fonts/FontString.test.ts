import { describe, expect, it } from "vitest";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { buildFontString } from "./buildFontString.ts";
import { FontString } from "./FontString.ts";
import { fontStyleResolver } from "./FontStyleResolver.ts";
import { parseFontSizeString, parseFontString } from "./parseFontString.ts";

const run = (styles: Snapshot) => new FontString({ getCharStyle: (path) => styles[path] });

describe("FontString", () => {
  it.each([
    [{}, "11pt Arimo"],
    [{ "rFonts.value": "Times New Roman", sz: 12, b: true, i: true }, 'italic bold 12pt "Times New Roman"'],
    [{ "rFonts.value": "Fira Sans SemiBold" }, '11pt "Fira Sans"'],
    [{ "rFonts.value": "PT Sans Bold Bold Italic" }, '11pt "PT Sans Bold"'],
    [{ "rFonts.value": "Old Italic" }, '11pt "Old Italic"'],
    [{ "rFonts.value": "" }, "11pt Arimo"],
  ])("of %j is %s", (styles, text) => {
    expect(run(styles).fontString).toBe(text);
  });

  it("shrinks raised text, unless asked for the line's own size", () => {
    const raised = run({ sz: 10, vertAlign: "superscript" });
    expect([raised.fontString, raised.fontStringWithoutVertAlign]).toEqual(["6pt Arimo", "10pt Arimo"]);
    expect(fontStyleResolver.get(raised, { excludeVertAlign: true, toPx: true })).toBe("10pt Arimo");
    expect(fontStyleResolver.getByStyle(raised, { toPx: true })).toBe("8px Arimo");
  });
});

describe("parseFontString", () => {
  it.each(["Arimo", "Times New Roman", "Кириллица", "1942 report", 'Say "A", or\\B', "Segoe pt"])(
    "reads back a font of the family %s",
    (name) => {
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

  it.each([
    ['italic bold 12px "Times New Roman", serif', false, "Times New Roman", 9, "bold"],
    ["bold Arial", true, "Arimo", 11, "bold"],
    ['12pt "Brush Script MT"', false, "Brush Script MT", 12, "normal"],
    ["12pt", true, "Arimo", 16, "normal"],
    ["700 12pt Segoe Script", false, "Segoe Script", 12, "normal"],
  ])("reads %s", (text, toPx, name, size, weight) => {
    expect(parseFontString(text, toPx)).toMatchObject({ name, size, weight });
  });

  it("fails at a size that is none", () => {
    expect(() => parseFontString("1e2px Arimo", true)).toThrow("Unsupported font size string");
    expect([parseFontSizeString("", true), parseFontSizeString(".5pt", false)]).toEqual([11, 0.5]);
  });
});

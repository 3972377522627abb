/*
 * Checks the CSS font text that a `FontString` builds from resolved styles: defaults, family names
 * and superscript size.
 */
import { fontStyleResolver } from "@zorvy/graphics";
import { describe, expect, it } from "vitest";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { FontString } from "./FontString.ts";

/**
 * Paths such as "rFonts.value" are single flat keys, and a missing one gives `undefined`, so the
 * default applies.
 */
const run = (styles: Snapshot) => new FontString({ getCharStyle: (path) => styles[path] });

// Only one face at the end is removed: "PT Sans Bold Bold Italic" keeps its first "Bold", and "Old
// Italic" stays whole because "Italic" alone doesn't match.
describe("FontString", () => {
  it.each([
    [{}, "11pt Arimo"],
    [{ "rFonts.value": "Times New Roman", sz: 12, b: true, i: true }, 'italic bold 12pt "Times New Roman"'],
    [{ "rFonts.value": "Fira Sans SemiBold" }, '11pt "Fira Sans"'],
    [{ "rFonts.value": "PT Sans Bold Bold Italic" }, '11pt "PT Sans Bold"'],
    [{ "rFonts.value": "Old Italic" }, '11pt "Old Italic"'],
    [{ "rFonts.value": "" }, "11pt Arimo"],
  ])("for %j is %s", (styles, text) => {
    expect(run(styles).fontString).toBe(text);
  });

  it("is smaller for superscript, unless the size without it is requested", () => {
    const raised = run({ sz: 10, vertAlign: "superscript" });
    expect([raised.fontString, raised.fontStringWithoutVertAlign]).toEqual(["6pt Arimo", "10pt Arimo"]);
    expect(fontStyleResolver.get(raised, { excludeVertAlign: true, toPx: true })).toBe("10pt Arimo");
    // 6pt × 96 / 72 = 8px.
    expect(fontStyleResolver.getByStyle(raised, { toPx: true })).toBe("8px Arimo");
  });
});

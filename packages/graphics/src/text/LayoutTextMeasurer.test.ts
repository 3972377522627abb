/*
 * Checks the text measurer against known font metrics, using font files instead of a canvas. Every
 * test starts with this ruler and destroys the services afterwards, so that no cached widths or
 * listeners carry over. The last test replaces the ruler with a mock whose widths it can change.
 */
import { event, service } from "@zorvy/signals";
import { afterEach, beforeEach, expect, test } from "vitest";
import { buildFontString } from "../fonts/strings/buildFontString.ts";
import { FileRuler } from "../testing/FileRuler.ts";
import { fontRuler } from "./FontRuler.ts";
import { type TextSizeAttributes, textMeasurer } from "./LayoutTextMeasurer.ts";

beforeEach(() => void service.override(fontRuler, FileRuler));
afterEach(() => service.destroy());

/**
 * `size` affects only `fontString`, as for superscript: the font without vertical alignment stays
 * at 12.
 */
const look = (family: string, more: Partial<TextSizeAttributes> & { size?: number } = {}): TextSizeAttributes => ({
  fontFamily: family,
  fontString: buildFontString(family, more.size ?? 12),
  fontStringWithoutVertAlign: buildFontString(family, 12),
  vertAlign: "baseline",
  caps: undefined,
  spacing: undefined,
  ...more,
});

test("text has the same width as in the author's program", () => {
  // The widths of the letters in the original fonts, in font units.
  const cases: [family: string, text: string, units: number, unitsPerEm: number][] = [
    ["Times New Roman", "AVA", 1479 * 3, 2048],
    ["Arial", "Тест", 1251 + 1139 + 1024 + 938, 2048],
    ["Arial Narrow", "Тест", 1026 + 934 + 840 + 769, 2048],
    ["Calibri", "ti", 686 + 470, 2048],
    ["Cambria", "on", 480 + 558, 1000],
    ["Courier New", "код", 1229 * 3, 2048],
    ["SimSun", "中文。", 3, 1],
  ];
  for (const [family, text, units, unitsPerEm] of cases) {
    // A size of 12 is measured as 16 pixels, so "AVA" must be 4437 / 2048 * 16, or about 34.7
    // pixels. Kerning would make it narrower.
    expect(textMeasurer.widthOf(text, look(family)), family).toBeCloseTo((units / unitsPerEm) * 16, 1);
  }
});

test("capitals, spacing, superscript and scale change the width of text", () => {
  const times = look("Times New Roman");
  const width = (text: string) => textMeasurer.widthOf(text, times);
  expect(textMeasurer.widthOf("Аа", { ...times, caps: "normal" })).toBeCloseTo(width("АА"));
  // The capital keeps its full width, and the lowercase letter becomes a capital at 0.8 of it.
  expect(textMeasurer.widthOf("Аа", { ...times, caps: "small" })).toBeCloseTo(width("А") * 1.8);
  expect(textMeasurer.widthOf("i", { ...times, caps: "normal", lang: "tr-TR" })).toBeCloseTo(width("İ"));
  // Two characters with 3 pixels each add 6, and the scale doubles the spacing together with the
  // letters.
  expect(textMeasurer.widthOf("да", { ...times, spacing: 3 }, 2)).toBeCloseTo(2 * (width("да") + 6));
  // An accent above a letter has no width. A grapheme of several characters is measured as one.
  expect(width("за\u0301мок")).toBeCloseTo(width("замок"));

  const plain = textMeasurer.measure("2", times);
  // The height is 1825 above plus 443 below the baseline. Line spacing adds a gap of 87.
  expect([plain.height, plain.lineSpacing, plain.fontAscent].map((value) => value / 16)).toEqual([
    2268 / 2048,
    2355 / 2048,
    1825 / 2048,
  ]);
  // 7.2 is 60% of 12. Only the width follows the smaller font, and the heights still come from the
  // full size.
  const raised = textMeasurer.measure("2", look("Times New Roman", { size: 7.2, vertAlign: "superscript" }));
  expect(raised.width).toBeCloseTo(plain.width * 0.6);
  expect([raised.height, raised.anchorBaselineY]).toEqual([plain.height, plain.baselineY]);
  expect(raised.baselineY).toBeLessThan(plain.baselineY);
});

test("widths from before a font has arrived are discarded and reported as changed", () => {
  let letterWidth = 1;
  const familyChanged = event<string>();
  const measureHeight = () => ({ ascent: 1, descent: 0, lineSpacing: 1 });
  // The measurer subscribes to the ruler in its constructor, so the mock must be in place before
  // `textMeasurer` is first used.
  service.mock(fontRuler, {
    familyChanged,
    measureHeight,
    measureWidth: (_family, _key, text) => letterWidth * text.length,
  });
  const changed: string[] = [];
  textMeasurer.familyChanged((family) => changed.push(family));
  // Two letters of 1 em at 16 pixels.
  expect(textMeasurer.widthOf("да", look("Lora"))).toBe(32);
  letterWidth = 2;
  // No text in this family was measured, so the event must neither clear the widths of Lora nor be
  // passed on.
  familyChanged.fire("Inter");
  expect(textMeasurer.widthOf("да", look("Lora"))).toBe(32);
  familyChanged.fire("Lora");
  expect(textMeasurer.widthOf("да", look("Lora"))).toBe(64);
  expect(changed).toEqual(["Lora"]);
});

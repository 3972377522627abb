/*
 * Checks measured text widths against sums of letter widths given in font units. Each test gets
 * the file-based ruler anew, and the services are destroyed after it, so that no override is
 * carried over.
 */
import { service } from "@zorvy/signals";
import { buildFontString } from "@zorvy/zizove";
import { afterEach, beforeEach, expect, test } from "vitest";
import { FileRuler } from "../testing/FileRuler.ts";
import { fontRuler } from "./FontRuler.ts";
import { type TextLook, textMeasurer } from "./LayoutTextMeasurer.ts";

beforeEach(() => void service.override(fontRuler, FileRuler));
afterEach(() => service.destroy());

/**
 * `size` changes only `fontString`; the font without vertical alignment stays at 12 unless it is
 * overridden too.
 */
const look = (family: string, more: Partial<TextLook> & { size?: number } = {}): TextLook => ({
  fontString: buildFontString(family, more.size ?? 12),
  fontStringWithoutVertAlign: buildFontString(family, 12),
  vertAlign: "baseline",
  caps: undefined,
  spacing: undefined,
  ...more,
});

test("text is as wide as in the author's program: its letters side by side, in the family's twin where need be", () => {
  // The widths of the original fonts' letters, in their units.
  const cases: [family: string, text: string, units: number, unitsPerEm: number][] = [
    ["Times New Roman", "AVA", 1479 * 3, 2048],
    ["Arial", "Тест", 1251 + 1139 + 1024 + 938, 2048],
    ["Calibri", "ti", 686 + 470, 2048],
    ["Cambria", "on", 480 + 558, 1000],
    ["Courier New", "код", 1229 * 3, 2048],
  ];
  for (const [family, text, units, unitsPerEm] of cases) {
    // 12 points are 16 pixels, so "ti" in Calibri should be (686 + 470) / 2048 * 16, about 9.03.
    // The family is the message of a failure.
    expect(textMeasurer.widthOf(text, look(family)), family).toBeCloseTo((units / unitsPerEm) * 16, 1);
  }
});

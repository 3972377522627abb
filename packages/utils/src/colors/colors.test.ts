/*
 * Checks the colour helpers with tables of inputs and exact results, mostly at the edges:
 * malformed digits, values out of range and names that differ only in case. One test chains the
 * conversions into a round trip, so an error in any of them shows there. Only the test of
 * unrecognized text needs a spy, because that path also logs.
 */
import { expect, it, vi } from "vitest";
import { changeLightness } from "./changeLightness.ts";
import { formatHexColor } from "./formatHexColor.ts";
import { hexToRgb, rgbToHex } from "./hexToRgb.ts";
import { hslToRgb, rgbToHsl } from "./hsl.ts";
import { parseColor } from "./parseColor.ts";
import { toHexColor } from "./toHexColor.ts";

// Five digits are rejected as a whole. "1g" still parses as 1, but "gg" has no valid digit, which
// turns the entire colour black.
it.each([
  ["#fff", [255, 255, 255]],
  ["#f80", [255, 136, 0]],
  ["ff8000", [255, 128, 0]],
  ["#12345", [0, 0, 0]],
  ["#1g2233", [1, 34, 51]],
  ["#gg2233", [0, 0, 0]],
])("reads the channels of %s", (text, channels) => {
  expect(hexToRgb(text)).toEqual(channels);
});

// Empty text is padded to black and doesn't use the fallback, which is only for digits that aren't
// hexadecimal.
it.each([
  ["f", "#FFFFFF"],
  ["#abc", "#AABBCC"],
  ["abcde", "#ABCDE0"],
  ["", "#000000"],
  ["zzzzzz", "#12AB34"],
  ["#abcdef1", "#ABCDEF"],
])("formats %j as a colour of six digits", (text, color) => {
  expect(formatHexColor(text, "#12ab34")).toBe(color);
});

it("converts between RGB and hue, saturation and lightness", () => {
  // The hue wraps to 240 and the saturation is capped at 100.
  expect(hslToRgb(-120, 150, 50)).toEqual([0, 0, 255]);
  expect(hslToRgb(360, 0, 50)).toEqual([128, 128, 128]);
  expect(rgbToHsl(255, 0, 255)).toEqual([300, 100, 50]);
  expect(rgbToHsl(7, 7, 7, true)).toEqual([0, 0, (7 / 255) * 100]);
  for (let color = 0; color < 1 << 24; color += 98_765) {
    const channels = hexToRgb(color.toString(16).padStart(6, "0"));
    // The round trip needs precise values, since whole degrees and percentages are too coarse to
    // restore each channel.
    expect(hslToRgb(...rgbToHsl(...channels, true))).toEqual(channels);
    expect(Number.parseInt(rgbToHex(...channels), 16)).toBe(color);
  }
});

// The lightness of 204080 is about 31.4%. Halved it is 15.7%, and an offset of 0.5 raises that to
// 65.7%.
it.each([
  [{}, "204080"],
  [{ lumMod: 0.5 }, "102040"],
  [{ lumMod: 0.5, lumOff: 0.5 }, "7396dc"],
  [{ tint: 0 }, "ffffff"],
  [{ shade: 0 }, "000000"],
])("applies the lightness change %j", (change, color) => {
  expect(changeLightness("#204080", change)).toBe(color);
});

// Highlight names match by exact case, so "darkblue" falls through to the CSS colour.
// "constructor" must not find an inherited property.
it.each<[string | undefined, boolean, string | undefined]>([
  ["darkBlue", false, "#000080"],
  ["green", true, "#00ff00ff"],
  ["darkblue", false, "#00008b"],
  ["FF0000", false, "#ff0000"],
  ["rgba(0, 0, 0, 0)", false, "#00000000"],
  ["rgba(255, 0, 0, 0.5)", true, "#ff000080"],
  ["#Ab12Cd", true, "#Ab12Cd"],
  ["constructor", true, undefined],
  [undefined, true, undefined],
])("turns %s (alpha: %s) into %s", (text, withAlpha, color) => {
  expect(toHexColor(text, withAlpha)).toBe(color);
});

it("reads colours with alpha", () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  expect(parseColor("#ff000080")).toEqual([255, 0, 0, 128 / 255]);
  // A single alpha digit is doubled: 8 becomes 88, which is 136.
  expect(parseColor("#f008")).toEqual([255, 0, 0, 136 / 255]);
  expect(parseColor("rgb(1, 2, 3)", 0.5)).toEqual([1, 2, 3, 0.5]);
  expect(parseColor("RGBA(1,2,3,.25)")).toEqual([1, 2, 3, 0.25]);
  expect(log).not.toHaveBeenCalled();
  expect(parseColor("hsl(1, 2%, 3%)")).toEqual([0, 0, 0, 1]);
  expect(log).toHaveBeenCalledWith('Color string "hsl(1, 2%, 3%)" is not recognized');
  log.mockRestore();
});

/*
 * Pins down how text from a file becomes a typed value and how that value is written again, for
 * each kind, for unions of kinds and for lists. One table drives both directions, and a separate
 * test covers numbers that need care when written.
 */
import { expect, it } from "vitest";
import type { ValueKind } from "../types/TypeConfig.ts";
import { formatValue, parseValue, type Value } from "./valueKinds.ts";

/**
 * Turns a short notation into a value type: "number|string" gives two kinds and no list,
 * "number[]" gives one kind and a list.
 */
const type = (text: string) => ({
  kinds: text.replace("[]", "").split("|") as ValueKind[],
  list: text.endsWith("[]"),
});

// Kind, text in the file, typed value, and the written text if it differs.
it.each<[string, string, Value | Value[] | undefined, string?]>([
  ["string", " R&D ", " R&D "],
  ["number", "0.0004", 0.0004],
  ["number", "1,5", 1.5, "1.5"],
  ["number", "1e-7", 1e-7],
  ["number", "9223372036854775807", undefined],
  ["number", "0x10", undefined],
  ["number", "1,5,0", undefined],
  ["number", " ", undefined],
  ["boolean", "On", true, "1"],
  ["boolean", "f", false, "0"],
  ["boolean", "yes", undefined],
  ["trueFalse", "t", true, "true"],
  ["trueFalse", "False", false, "false"],
  ["twipPx", "720", 48],
  ["twipPx", "0.5in", 48, "720"],
  ["twipPx", "157.5", 10.5, "158"],
  ["twipPx", ".5in", undefined],
  ["twipPx", "12px", undefined],
  ["twipPx|pctPx", "100%", 5000 / 15, "5000"],
  ["hpsPt", "21", 10.5],
  ["hpsPt", "12pt", 12, "24"],
  ["eightPoint", "12", 2],
  ["coordPx", "914400", 96],
  ["coordPx", "1", 1 / 9525],
  ["fracPr", "29", 0.29],
  ["fracPrth", "29000", 0.29],
  ["fracPrth", "50%", 0.5, "50000"],
  ["jc", "left", "start"],
  ["number|string", "12", 12],
  ["number|string", "auto", "auto"],
  ["boolean|number|string", "t", "t"],
  ["boolean|number|string", "1", 1],
  ["boolean|number|string", "true", true],
  ["string[]", "A1:B2, C3  D4", ["A1:B2", "C3", "D4"], "A1:B2 C3 D4"],
  ["number[]", "1, 2 ,3", [1, 2, 3], "1 2 3"],
  ["number[]", "1 x", undefined],
])("as %s, %j is read as %j", (kinds, text, value, written = text) => {
  expect(parseValue(text, type(kinds))).toEqual(value);
  // Unreadable text is passed on as it stands and must come out unchanged, as "0x10" does for a
  // number. Without a fourth column the written text must equal the input: "720" is read as 720 /
  // 15 = 48 and written as "720", whereas "157.5" becomes 10.5 and is written as "158".
  expect(formatValue(value ?? text, type(kinds))).toBe(written);
});

it("removes rounding errors from whole numbers", () => {
  // The product is 3.0000000000000004 in floating point.
  expect(formatValue(0.1 * 3 * 10, type("number"))).toBe("3");
  // A tiny number must not be mistaken for a rounding error and become 0.
  expect(formatValue(1e-12, type("number"))).toBe("1e-12");
  // `undefined` makes the writer omit the attribute and warn.
  expect(formatValue(Number.NaN, type("twipPx"))).toBeUndefined();
});

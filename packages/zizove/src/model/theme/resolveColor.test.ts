/*
 * Checks which of the stored values decides a colour, and when there is none.
 */
import { expect, it } from "vitest";
import { type ColorValues, resolveColor, resolveFill } from "./resolveColor.ts";

/**
 * Knows a single colour and returns its arguments as text, so that the tests can see which name,
 * tint and shade were passed on.
 */
const theme = {
  getColor: (name: string, tint?: number, shade?: number) =>
    name === "dk1" ? `${name}, ${tint ?? "full"}, ${shade ?? "full"}` : undefined,
};

// The tint "00" has to arrive as 0, whereas an empty shade counts as missing.
it.each<[ColorValues, string | undefined]>([
  [{ color: "f00" }, "#FF0000"],
  [{ color: "xyz" }, "#000000"],
  [{ color: "auto" }, undefined],
  [{ color: "FF0000", themeColor: "none" }, undefined],
  [{ color: "FF0000", themeColor: "text1" }, "dk1, full, full"],
  [{ themeColor: "dark1", themeTint: "00", themeShade: "" }, "dk1, 0, full"],
  [{ color: "FF0000", themeColor: "accent1" }, "#FF0000"],
  [{ themeColor: "unheard of" }, undefined],
])("the colour of %j is %s", (values, color) => {
  expect(resolveColor(values, theme)).toBe(color);
});

it("a fill uses its explicit colour", () => {
  const fills = [{ val: "clear", fill: "ff0" }, { val: "nil", fill: "ff0" }, { val: "clear", fill: "auto" }, {}];
  expect(fills.map(resolveFill)).toEqual(["#FFFF00", undefined, undefined, undefined]);
});

/*
 * Checks a single text of two segments: which styles a range has in common, and which segments
 * remain after slicing and replacing.
 */
import { expect, test } from "vitest";
import { FormattedText } from "./FormattedText.ts";

const outer = { outerFontFamily: "Calibri", outerFontSize: 11 };
const text = new FormattedText([
  { text: "Hello", bold: true, fontSize: 14 },
  { text: " you", italic: true, fontFamily: "Arial" },
]);
/**
 * Bars show segment boundaries, so neighbours in the same font that stay separate are visible,
 * too.
 */
const show = ({ segments }: FormattedText) => segments.map(({ text, bold }) => (bold ? `*${text}*` : text)).join("|");

// An empty range at 5 takes the styles of character 4, the bold "o"; at 0 nothing precedes it, so
// character 0 counts.
test.each([
  [5, 5, { bold: true, italic: false, fontFamily: "Calibri", fontSize: 14 }],
  [0, 0, { bold: true }],
  [0, undefined, { bold: false, italic: false, fontFamily: null, fontSize: null }],
  [-3, -1, { italic: true, fontFamily: "Arial", fontSize: 11, underline: undefined }],
  [null, undefined, { bold: false, fontFamily: "Calibri", fontSize: 11 }],
])("the common styles from %s to %s are returned", (start, end, expected) => {
  expect(text.getStylesInRange(start, end, outer)).toMatchObject(expected);
});

test("slices and replacements keep their fonts", () => {
  expect([text.slice(-5), text.slice(2, 4), text.slice(3, 3)].map(show)).toEqual(["*o*| you", "*ll*", ""]);
  expect(show(text.replace("o", "00"))).toBe("*Hell*|*00*| y|00|u");
  expect(show(text.replace(/l+/, ""))).toBe("*He*|*o*| you");
  expect(show(text.replace(/x*/, "-"))).toBe(show(text));
});

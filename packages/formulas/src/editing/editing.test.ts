/*
 * Checks the helpers for typing a formula: inserting a selected range, switching "$" markers, and
 * finding the call or the name at the caret. The tables write text and caret as one string, which
 * `split` takes apart before the call. Expected results with a caret go through it as well, so the
 * new caret position is compared too.
 */
import { fromA1Text } from "@zorvy/ranges";
import { expect, it } from "vitest";
import { functionAtCaret, nameAtCaret } from "./functionAtCaret.ts";
import { canInsertRangeAt, insertRangeReference } from "./insertRangeReference.ts";
import { toggleAbsolute } from "./toggleAbsolute.ts";

/** "|" marks the caret. */
const split = (text: string) => ({ text: text.replace("|", ""), caret: text.indexOf("|") });

// What is replaced depends on the caret. In "A1:|)" the reference ends with a colon, so the range
// is added behind it, but in "A1:|B5" the caret is inside a complete reference, which is replaced
// as a whole. An old sheet prefix is dropped if no sheet is given.
it.each([
  ["=СУММ(|", "B2:C3", undefined, "=СУММ(B2:C3|"],
  ["=A1+$B$2|*2", "D4", undefined, "=A1+$D$4|*2"],
  ["=@A1|", "C3", undefined, "=@C3|"],
  ["=|", "A1", "Мой лист", "='Мой лист'!A1|"],
  ["=Data!A1|", "B2", undefined, "=B2|"],
  ["=SUM(A1:|)", "B5", undefined, "=SUM(A1:B5|)"],
  ["=SUM(A2:B|)", "C3:D4", undefined, "=SUM(C3:D4|)"],
  ["=SUM($A|1:B5)+1", "C3:D4", undefined, "=SUM($C3:D4|)+1"],
  ["=SUM(A1:|B5)", "C3", undefined, "=SUM(C3|)"],
  ["=IF(A1;1,5; |)", "A:A", undefined, "=IF(A1;1,5; A:A|)"],
])("in %s, choosing %s on %s gives %s", (before, range, sheet, after) => {
  const { text, caret } = split(before);
  expect(canInsertRangeAt(text, caret)).toBe(true);
  expect(insertRangeReference(text, caret, fromA1Text(range)!, sheet)).toEqual(split(after));
});

it.each(["|=1", "text|", "=12|", '="(|"', "=SUM|", "=A1 |"])(
  "clicking a cell in %s doesn't insert a reference",
  (before) => {
    const { text, caret } = split(before);
    expect(canInsertRangeAt(text, caret)).toBe(false);
  },
);

it.each([
  ["=A1|", "=$A$1", "=A$1", "=$A1", "=A1"],
  ["=SUM(A1:B2|", "=SUM(A1:$B$2", "=SUM(A1:B$2", "=SUM(A1:$B2", "=SUM(A1:B2"],
  ["=SUM(A1:B|2)", "=SUM(A1:$B$2)", "=SUM(A1:B$2)"],
  ["=SUM(A|1:B2)", "=SUM($A$1:B2)", "=SUM(A$1:B2)"],
  ["=SUM(A2:B|)", "=SUM(A2:$B$1048576)", "=SUM(A2:B$1048576)"],
  ["=SUM(Data!A:C|)", "=SUM(Data!A:$C)", "=SUM(Data!A:C)"],
])("F4 changes the markers of %s", (before, ...forms) => {
  const { text, caret } = split(before);
  let formula = { text, start: caret, end: caret };
  for (const form of forms) {
    // Each result is the next input. Its selection covers only the changed side of a range, so
    // repeated presses stay on that side.
    formula = toggleAbsolute(formula)!;
    expect(formula.text).toBe(form);
  }
});

it("F4 gives all selected references the same markers as the first", () => {
  expect(toggleAbsolute({ text: "=A1+C$3+5", start: 1, end: 8 })).toEqual({ text: "=$A$1+$C$3+5", start: 1, end: 10 });
  expect(toggleAbsolute({ text: "=15+SUM(A1)", start: 3, end: 3 })).toBeUndefined();
});

// A closed call no longer counts, so after "СУММ(B1;2)" the caret is in ЕСЛИ again. A plain
// bracket is skipped in favour of the call around it. In Russian, the comma in "1,5" doesn't start
// another argument.
it.each([
  ["=ЕСЛИ(A1;СУММ(B1;|", "ru", "СУММ 1"],
  ["=ЕСЛИ(A1;СУММ(B1;2)|", "ru", "ЕСЛИ 1"],
  ["=ОКРУГЛ(1,5|", "ru", "ОКРУГЛ 0"],
  ["=ROUND(1.5,(2+|", "en", "ROUND 1"],
  ["=SUM(1)|", "en", undefined],
])("in %s, the caret is in an argument of %s", (formula, locale, call) => {
  const { text, caret } = split(formula);
  const found = functionAtCaret(text, caret, locale);
  expect(found && `${found.name} ${found.parameterIndex}`).toBe(call);
});

// "E:" can only be followed by a column, but after "A1:" a function such as OFFSET may follow. A
// letter behind the caret means that it is inside a name, so nothing is returned.
it.each([
  ["=СУ|", "СУ"],
  ["=1+ro|", "ro"],
  ["=A1+|", ""],
  ["=SUM(E:E|", ""],
  ["=SUM(Plan!E:E|", ""],
  ["=SUM(A1:OFF|", "OFF"],
  ['="su|', ""],
  ["=SU|M(1)", ""],
  ["=SUMI|(A1)", "SUMI"],
  ["text|", ""],
])("in %s, the typed name begins with %s", (formula, name) => {
  const { text, caret } = split(formula);
  expect(nameAtCaret(text, caret)).toBe(name);
});

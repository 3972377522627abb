/*
 * Looks up shared strings and format parts in small workbooks and compares the indexes. The string
 * test runs separate contexts on the opened and the edited state of one workbook, which share
 * their lookup index, so an entry learnt in one state must not leak into another. The format test
 * uses one context, so appended items shift later results.
 */
import { openWorkbook } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import { InstructionContext } from "../context/InstructionContext.ts";
import { testHost } from "../testing/runOperation.ts";
import { findOrAdd } from "./findOrAdd.ts";

test("a string is found in every state of a workbook that contains it, and in no other", async () => {
  const opened = await openWorkbook({ strings: ["a", "b", "a", "<si><r><rPr><b/></rPr><t>a</t></r></si>"] });
  const indexes = (context: InstructionContext, ...texts: string[]) =>
    texts.map((text) => findOrAdd(context, "si", text));

  const first = new InstructionContext(opened, testHost);
  // The file fills indexes 0 to 3, so x is appended at 4 and y at 5, and the second x finds the
  // first.
  expect(indexes(first, "a", "x", "y", "x")).toEqual([0, 4, 5, 4]);
  expect(findOrAdd(first, "si", { r: [{ t: { v_: "a" }, rPr: { b: true } }] })).toBe(3);
  const edited = first.finish()!;
  expect(edited.cmd.bundle).toHaveLength(2);

  // After undo, other strings get the same indexes.
  expect(indexes(new InstructionContext(opened, testHost), "y", "z")).toEqual([4, 5]);
  const later = new InstructionContext(edited.model, testHost);
  expect(indexes(later, "y", "z")).toEqual([5, 6]);
  later.update(["sst", "si"], 1, "c");
  // Overwriting index 1 makes "b" unknown again, so it is appended after z at 7.
  expect(indexes(later, "b", "c")).toEqual([7, 1]);
});

test("equivalent formats are found even if they are written differently", async () => {
  const styles = `<fonts><font><sz val="10"/><b val="1"/></font><font><b/><sz val="10"/></font></fonts>
    <borders><border><left/><right/></border></borders><cellXfs><xf/><xf fontId="1" fillId="0"/></cellXfs>`;
  const context = new InstructionContext(await openWorkbook({ styles }), testHost);
  // Both fonts match, so a matching current index wins and the first match is the fallback.
  expect([0, 1, undefined].map((current) => findOrAdd(context, "font", { b: true, sz: 10 }, current))).toEqual([
    0, 1, 0,
  ]);
  expect(findOrAdd(context, "border", {})).toBe(0);
  expect(findOrAdd(context, "xf", { fontId: 1, applyFont: true, alignment: {} })).toBe(1);
  expect(findOrAdd(context, "xf", { fontId: 1, protection: { locked: false } })).toBe(2);
  // An explicit false differs from a missing field, as it can switch off bold.
  expect(findOrAdd(context, "dxf", { font: { b: false } })).not.toBe(findOrAdd(context, "dxf", { font: {} }));
  // Other programs ignore the first two fills.
  expect(findOrAdd(context, "fill", { patternFill: { patternType: "solid" } })).toBe(2);
});

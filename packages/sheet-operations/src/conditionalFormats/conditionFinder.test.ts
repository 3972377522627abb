/*
 * Checks which cells conditional formats apply to and what they yield there. Most tests wrap rules
 * written as XML in a workbook with the same seven values in A1:A7, build a finder for it and ask
 * for cells by row, counted from 0. The finder gets a stub in place of a real formula evaluator,
 * so an answer such as 2 or `null` is fixed by the test and doesn't come from the sheet.
 */
import { openWorkbook } from "@zorvy/workbook/testing";
import { describe, expect, it } from "vitest";
import { conditionFinder } from "./conditionFinder.ts";
import { hasTooManyRules, MAX_EXTENSION_RULES, rulesOf } from "./ruleIndexOf.ts";

/**
 * An empty string becomes a cell without a value, which is how the blank in A7 arises.
 */
const cell = (value: string | number) =>
  typeof value === "number" ? `<c><v>${value}</v></c>` : value ? `<c t="str"><v>${value}</v></c>` : "<c/>";
/**
 * The repeated 2 serves the duplicate and ranking rules, and the mixed case of the texts shows
 * that comparisons ignore case.
 */
const VALUES = [1, 2, 2, 40, "Apple", "pear", ""];
const column = VALUES.map((value) => `<row>${cell(value)}</row>`).join("");
/**
 * Format 0 is red and format 1 is green.
 */
const dxfs = ["FF0000", "00FF00"].map((rgb) => `<dxf><font><color rgb="FF${rgb}"/></font></dxf>`).join("");

async function openRules(rules: string) {
  return openWorkbook({
    sheets: {
      Data: `<sheetData>${column}</sheetData><conditionalFormatting sqref="A1:A7">${rules}</conditionalFormatting>`,
    },
    styles: `<dxfs>${dxfs}</dxfs>`,
  });
}

/**
 * Uses the red format and priority 1, so a test that needs another order writes its rules itself.
 */
const rule = (type: string, formulas: readonly string[] = [], more = "") =>
  `<cfRule type="${type}" dxfId="0" priority="1" ${more}>${formulas.map((formula) => `<formula>${formula}</formula>`).join("")}</cfRule>`;

describe("conditional formats", () => {
  // The last column has one character per row, "x" where the rule applies. Greater than 2 also
  // hits both texts, but not the blank cell, while equal to 0 does hit it. The bottom 50 percent
  // of four numbers are two, yet three cells match because 2 occurs twice. The average is 45 / 4 =
  // 11.25, so just 40 is above it.
  it.each([
    ["cellIs", ["2"], 'operator="greaterThan"', "...xxx"],
    ["cellIs", ["2", "1"], 'operator="between"', "xxx"],
    ["cellIs", ['"apple"'], 'operator="equal"', "....x"],
    ["cellIs", ["0"], 'operator="equal"', "......x"],
    ["containsText", ['NOT(ISERROR(SEARCH("P",A1)))'], 'operator="containsText" text="P"', "....xx"],
    ["endsWith", ['RIGHT(A1,1)="r"'], 'operator="endsWith" text="r"', ".....x"],
    ["containsBlanks", ["LEN(TRIM(A1))=0"], "", "......x"],
    ["duplicateValues", [], "", ".xx"],
    ["top10", [], 'rank="1"', "...x"],
    ["top10", [], 'rank="50" percent="1" bottom="1"', "xxx"],
    ["aboveAverage", [], "", "...x"],
    ["expression", ["A1"], "", "A1A2A3A4A5A6A7"],
  ])("apply %s %s %s to the right cells", async (type, formulas, more, expected) => {
    // For the expression rule, the formulas passed to the evaluator are compared instead of the
    // hits. They show that A1 is shifted to the row of each cell.
    const read: string[] = [];
    const find = conditionFinder(await openRules(rule(type, formulas, more)), 0, (formula) => {
      read.push(formula);
      return false;
    });
    const found = VALUES.map((_, row) => (find(row, 0)?.changes.length ? "x" : ".")).join("");
    expect(type === "expression" ? read.join("") : found.replace(/\.+$/, "")).toBe(expected.replace(/\.+$/, ""));
  });

  it("use the first matching rule, and stop after a rule with `stopIfTrue`", async () => {
    // The rule with priority 2 is written first, so the expected order can't come from the order
    // in the file.
    const rules = (stop: string) =>
      `<cfRule type="notContainsErrors" dxfId="0" priority="2"/><cfRule type="cellIs" operator="equal" dxfId="1" priority="1" ${stop}><formula>1</formula></cfRule>`;
    const colors = async (stop: string) => {
      const find = conditionFinder(await openRules(rules(stop)), 0, () => null);
      // A2 and A3 match just the red rule. `toBe` checks that they share one array, not merely
      // equal ones.
      expect(find(1, 0)!.changes).toBe(find(2, 0)!.changes);
      return find(0, 0)!.changes.map(({ font }) => font?.color?.rgb);
    };
    expect(await colors("")).toEqual(["FF00FF00", "FFFF0000"]);
    expect(await colors('stopIfTrue="1"')).toEqual(["FF00FF00"]);
  });

  it("apply colour scales and data bars to numbers", async () => {
    // The numbers are 1, 2, 2 and 40, so the breakpoints are at 1, 2 and 40. These are the values
    // in the rows read below, which therefore have the pure colours. "Apple" has none.
    const scale = `<cfRule type="colorScale" priority="1"><colorScale><cfvo type="min"/><cfvo type="percentile" val="50"/><cfvo type="num" val="40"/>
      <color rgb="FF000000"/><color rgb="FFFF0000"/><color rgb="FFFFFFFF"/></colorScale></cfRule>`;
    const bar = `<cfRule type="dataBar" priority="2"><dataBar showValue="0"><cfvo type="min"/><cfvo type="max"/><color rgb="FF0000FF"/></dataBar></cfRule>`;
    const find = conditionFinder(await openRules(scale + bar), 0, () => null);
    const fills = [0, 1, 3, 4].map((row) => find(row, 0)?.changes[0]?.fill?.patternFill?.bgColor?.rgb);
    expect(fills).toEqual(["000000", "FF0000", "FFFFFF", undefined]);
    // 40 is the maximum, and its bar ends at 0.9 of the cell's width.
    expect(find(3, 0)).toMatchObject({ bar: { from: 0, to: 0.9, color: "#0000FF" }, hidesValue: true });
  });

  it("don't show icons after a rule with `stopIfTrue`, and calculate the bounds of icons", async () => {
    // The bound `$B$1` gets its value 2 from the evaluator, as B1 is empty. So 2 has icon 1 and 40
    // has icon 2, while the cell with 1 has none because the rule above stops there.
    const icons = `<cfRule type="iconSet" priority="2"><iconSet iconSet="3Signs"><cfvo type="percent" val="0"/>
      <cfvo type="num" val="$B$1"/><cfvo type="num" val="40"/></iconSet></cfRule>`;
    const above = rule("cellIs", ["1"], 'operator="equal" stopIfTrue="1"');
    const find = conditionFinder(await openRules(above + icons), 0, () => 2);
    expect([0, 1, 3, 4].map((row) => find(row, 0)?.icon?.iconId)).toEqual([undefined, 1, 2, undefined]);
  });

  it("only use a limited number of rules from extensions", async () => {
    const one = `<x14:cfRule type="cellIs" priority="1"><xm:f>1</xm:f></x14:cfRule>`;
    // One rule more than the limit, so that exactly one is dropped and the sheet is reported as
    // having too many.
    const block = `<x14:conditionalFormatting>${one.repeat(MAX_EXTENSION_RULES + 1)}<xm:sqref>A1</xm:sqref></x14:conditionalFormatting>`;
    const extension = `<extLst><ext uri="{78C0D931-6437-407d-A8EE-F0AAD7539E65}"><x14:conditionalFormattings>${block}</x14:conditionalFormattings></ext></extLst>`;
    const { worksheet } = await openWorkbook({ sheets: { Data: `<sheetData/>${extension}` } });
    expect([rulesOf(worksheet[0]!).length, hasTooManyRules(worksheet[0]!)]).toEqual([MAX_EXTENSION_RULES, true]);
  });

  it("draw data bars of positive numbers from the axis to the right", async () => {
    // Zero is halfway between -40 and 40, so the bar of 40 begins at 0.5.
    const bar = `<cfRule type="dataBar" priority="2"><dataBar><cfvo type="num" val="-40"/><cfvo type="num" val="40"/><color rgb="FF0000FF"/></dataBar></cfRule>`;
    const model = await openRules(bar);
    const find = conditionFinder(model, 0, () => null);
    expect(find(3, 0)?.bar).toMatchObject({ from: 0.5, to: 1 });
  });
});

/*
 * Checks how conditional formats are edited, written and read. The structural tests run an
 * operation on a fixture sheet, save and reopen the workbook and compare the rules found there, so
 * they cover what ends up in the file. The others check how text rules are recognised, how typed
 * operands are translated in both directions, and that formats are shared and needless edits
 * avoided.
 */
import { rangeOf, toSqref } from "@zorvy/ranges";
import { saveAndReopen } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import { clearFormats } from "../clearing/clearCells.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { testHost } from "../testing/runOperation.ts";
import { at, edit, openSheet } from "../testing/sheetFixtures.ts";
import {
  addConditionalFormatting,
  changeConditionalFormats,
  deleteConditionalFormattingRule,
  moveConditionalFormattingRule,
  updateConditionalFormatting,
} from "./conditionalFormats.ts";
import { parseTypedOperand, toTypedOperand } from "./operandTexts.ts";
import { rulesOf } from "./ruleIndexOf.ts";
import { toRuleRecord } from "./toRuleRecord.ts";

/**
 * This is one half of a data bar. The id {1} links it to the other half in the extension list
 * below.
 */
const BAR = `<cfRule type="dataBar" priority="4"><dataBar><cfvo type="min"/><cfvo type="max"/><color theme="4"/></dataBar>
  <extLst><ext uri="{B025F937-C7B1-47D3-B67F-A62EFF666E3E}"><x14:id>{1}</x14:id></ext></extLst></cfRule>`;
/**
 * The second rule and the one on B1 both have priority 2, and the one from the extension list is
 * read after the other. The gap before 4 shows whether an operation numbers the rules anew.
 */
const after = `<conditionalFormatting sqref="A1:A5">
    <cfRule type="expression" priority="1"><formula>A1=1</formula></cfRule>
    <cfRule type="expression" priority="2"><formula>A1=2</formula></cfRule>${BAR}
  </conditionalFormatting>
  <extLst><ext uri="{78C0D931-6437-407d-A8EE-F0AAD7539E65}"><x14:conditionalFormattings>
    <x14:conditionalFormatting><x14:cfRule type="dataBar" id="{1}"/><xm:sqref>A1:A5</xm:sqref></x14:conditionalFormatting>
    <x14:conditionalFormatting><x14:cfRule type="expression" priority="2"><xm:f>B1=3</xm:f></x14:cfRule><xm:sqref>B1</xm:sqref></x14:conditionalFormatting>
  </x14:conditionalFormattings></ext></extLst>`;

/**
 * The formula is kept as given, so "x" is just a marker that the tests can find again.
 */
const rule = (formula: string) => ({ type: "expression", formulaList: [{ v_: formula }] });
const cells = (text: string) => [rangeOf(at(text))];
/**
 * Looks the rule up in the current state of the context, with places counted in the order of
 * `rulesOf`.
 */
const nth = (context: InstructionContext, place: number) => rulesOf(context.worksheet(0))[place]!;
/**
 * These are the descriptions built in the test below: "ext" for a rule from the extension list,
 * then ranges and formula. A data bar shows the ranges of both halves.
 */
const [ONE, TWO, THREE, HALVES] = ["A1:A5 A1=1", "A1:A5 A1=2", "ext B1 B1=3", "A1:A5 bar A1:A5"];

// Each row ends with the expected descriptions in order and the priorities joined to one string.
// Adding and moving number the rules from 1, whereas deleting or changing ranges leaves gaps and
// duplicates alone, as in "1224". Formulas are relative to the first cell of the ranges, so A1=1
// reads A3=1 once the range begins at A3. Clearing rows 1 and 2 takes away the single cell of the
// B1 rule, and with it the rule.
test.each<[string, (context: InstructionContext) => unknown, string[], string]>([
  [
    "a new rule comes first",
    (c) => addConditionalFormatting(c, 0, { ranges: cells("C1"), rule: rule("x") }),
    ["C1 x", ONE, TWO, THREE, HALVES],
    "12345",
  ],
  [
    "a new rule comes last with `addToEnd`",
    (c) => addConditionalFormatting(c, 0, { ranges: cells("C1"), rule: rule("x") }, { addToEnd: true }),
    [ONE, TWO, THREE, HALVES, "C1 x"],
    "12345",
  ],
  [
    "a rule can be moved up",
    (c) => moveConditionalFormattingRule(c, 0, nth(c, 2), nth(c, 0)),
    [THREE, ONE, TWO, HALVES],
    "1234",
  ],
  [
    "a rule can be moved down",
    (c) => moveConditionalFormattingRule(c, 0, nth(c, 0), nth(c, 2)),
    [TWO, THREE, ONE, HALVES],
    "1234",
  ],
  [
    "deleting a data bar deletes both parts",
    (c) => deleteConditionalFormattingRule(c, 0, nth(c, 3)),
    [ONE, TWO, THREE],
    "122",
  ],
  [
    "changing the ranges of a data bar changes both parts",
    (c) => updateConditionalFormatting(c, 0, nth(c, 3), { ranges: cells("D1") }),
    [ONE, TWO, THREE, "D1 bar D1"],
    "1224",
  ],
  [
    "changing the ranges of one rule in a block keeps the others",
    (c) => updateConditionalFormatting(c, 0, nth(c, 0), { ranges: cells("A3:A9") }),
    ["A3:A9 A3=1", TWO, THREE, HALVES],
    "1224",
  ],
  [
    "several changes apply to the right rules although each changes their indexes",
    (c) =>
      changeConditionalFormats(c, 0, {
        add: [{ ranges: cells("C1"), rule: rule("new") }],
        update: [0, 2, 3].map((place) => ({ location: nth(c, place), rule: rule(`x${place}`) })),
        remove: [nth(c, 1)],
      }),
    ["C1 new", "A1:A5 x0", "B1 x2", "A1:A5 x3"],
    "1234",
  ],
  [
    "clearing formats removes the cells from all rules",
    (c) => clearFormats(c, [at("1:2")]),
    ["A3:A5 A3=1", "A3:A5 A3=2", "A3:A5 bar A3:A5"],
    "124",
  ],
])("%s", async (_, operate, expected, priorities) => {
  const rules = rulesOf((await saveAndReopen(edit(await openSheet("", { after }), operate))).worksheet[0]!);
  // Rules from the extension list have their formulas in `f`, others in `formulaList`. A bar is
  // described by the ranges of its addition, so halves that no longer match would show up here.
  const descriptions = rules.map(({ rule, ranges, addition }) => {
    const what = addition ? `bar ${toSqref(addition.ranges)}` : ("f" in rule ? rule.f : rule.formulaList)[0]?.v_;
    return `${"f" in rule ? "ext " : ""}${toSqref(ranges)} ${what}`;
  });
  expect(descriptions).toEqual(expected);
  expect(rules.map(({ rule }) => rule.priority).join("")).toBe(priorities);
});

/**
 * Without a formula, the test expects the rule to be written with an empty list of formulas.
 */
const criterion = (type: string, fields: object, formula?: string) => [{ type, ...fields }, formula] as const;

// The records state a criterion, and the formula is derived from it for B3, the first cell of the
// range. Quotes within the text are doubled, so a "b" becomes "a ""b""".
test.each([
  criterion("containsText", { operator: "containsText", text: 'a "b"' }, 'NOT(ISERROR(SEARCH("a ""b""",B3)))'),
  criterion("notContainsText", { operator: "notContains", text: "да" }, 'ISERROR(SEARCH("да",B3))'),
  criterion("beginsWith", { operator: "beginsWith", text: "да" }, 'LEFT(B3,LEN("да"))="да"'),
  criterion("containsBlanks", {}, "LEN(TRIM(B3))=0"),
  criterion("timePeriod", { timePeriod: "yesterday" }, "FLOOR(B3,1)=TODAY()-1"),
  criterion("top10", { rank: 3, percent: true }),
  criterion("cellIs", { operator: "equal", formulaList: [{ v_: "$A1" }] }, "$A1"),
])("%j is written in a form that all programs understand, and read again", async (record, formula) => {
  const add = (c: InstructionContext) => addConditionalFormatting(c, 0, { ranges: cells("B3:C9"), rule: record });
  const model = await saveAndReopen(edit(await openSheet(), add));
  const [rule] = rulesOf(model.worksheet[0]!);
  // The file must contain both the fields and the formula, and the record read from it must match
  // the one that was put in.
  expect(rule!.rule).toMatchObject({ ...record, formulaList: formula ? [{ v_: formula }] : [] });
  expect(toRuleRecord(model, rule!)).toMatchObject(record);
});

// The text may be missing as an attribute and is then found in the formula, as "x" in the first
// case. Z1 is a reference and not a text, and "ab" and "cd" contradict each other, so these two
// are read as plain expressions.
test.each([
  ['<x14:cfRule type="containsText"><xm:f>NOT(ISERROR(SEARCH("x",B1)))</xm:f><xm:f>"x"</xm:f></x14:cfRule>', "x"],
  ['<x14:cfRule type="beginsWith" text="Z1"><xm:f>LEFT(B1,LEN(Z1))=Z1</xm:f><xm:f>Z1</xm:f></x14:cfRule>', undefined],
  ['<x14:cfRule type="beginsWith"><xm:f>LEFT(B1,LEN("ab"))="cd"</xm:f></x14:cfRule>', undefined],
])("a text rule of an extension is read, even if its text comes from a cell: %s", async (xml, text) => {
  const model = await openSheet("", {
    after: `<extLst><ext uri="{78C0D931-6437-407d-A8EE-F0AAD7539E65}"><x14:conditionalFormattings><x14:conditionalFormatting>
      ${xml}<xm:sqref>B1</xm:sqref></x14:conditionalFormatting></x14:conditionalFormattings></ext></extLst>`,
  });
  const record = toRuleRecord(model, rulesOf(model.worksheet[0]!)[0]!);
  // One formula is left in each record, although two of the rules have a second one with the text.
  expect([record.text, record.formulaList?.length]).toEqual([text, 1]);
  expect(record.type).toBe(text === undefined ? "expression" : "containsText");
});

// Typed input uses a decimal comma, semicolons and local function names, while formulas are stored
// with a point, commas and English names. A date becomes its serial number, and a leading
// apostrophe keeps 15 a text.
test.each([
  ["General", "1,5", "1.5"],
  ["0%", "15%", "0.15"],
  ["mm-dd-yy", "15.03.2024", "45366"],
  ["General", "да", '"да"'],
  ["General", "'15", '"15"'],
  ["General", "ИСТИНА", "TRUE"],
  ["General", "=СУММ($A$1;B2)*1,5", "SUM($A$1,B2)*1.5"],
])("in a cell with the format %s, the input %s means %s", async (code, text, formula) => {
  // A1 gets the format under test. `parseTypedOperand` sees no cell, but the way back receives A1
  // as sheet, row and column, and must return exactly what was typed.
  const styles = `<numFmts><numFmt numFmtId="170" formatCode="${code}"/></numFmts><cellXfs><xf numFmtId="170"/></cellXfs>`;
  const place = { model: await openSheet("<row><c><v>1</v></c></row>", { styles }), host: testHost };
  expect(parseTypedOperand(place, text)).toBe(formula);
  expect(toTypedOperand(place, formula, [0, 0, 0])).toBe(text);
});

test("rules with the same format share it, and an update without changes does nothing", async () => {
  // The same rule is added twice. Both must refer to format 0, which means that the second one
  // didn't store another copy.
  const red = { ranges: cells("A1"), rule: { ...rule("x"), dxf: { font: { color: { rgb: "FFFF0000" } } } } };
  const add = (context: InstructionContext) => addConditionalFormatting(context, 0, red);
  const model = edit(await openSheet(), add, add);
  expect(rulesOf(model.worksheet[0]!).map(({ rule }) => "dxfId" in rule && rule.dxfId)).toEqual([0, 0]);
  // `toBe` demands the same model object, so an update with equal ranges and rule may not even
  // produce an equal copy.
  expect(edit(model, (context) => updateConditionalFormatting(context, 0, nth(context, 1), red))).toBe(model);
});

// @vitest-environment happy-dom
import { toSqref } from "@zorvy/ranges";
import {
  buildClipboardRange,
  changeConditionalFormats,
  deleteSheet,
  insertRows,
  rulesOf,
} from "@zorvy/sheet-operations";
import { service } from "@zorvy/signals";
import { afterEach, beforeEach, expect, it } from "vitest";
import { commandManager } from "../../editing/CommandManager.ts";
import { selectionStore } from "../../selection/SelectionStore.ts";
import { openInPage } from "../../testing/openInPage.ts";
import { conditionalStylesStore } from "../ConditionalStylesStore.ts";
import { ruleDraftStore as draft } from "./RuleDraftStore.ts";
import type { RuleForm } from "./RuleForm.ts";
import { ruleBorderOf, withRuleBorder } from "./ruleBorders.ts";
import { ruleTitle } from "./ruleTitle.ts";

/**
 * A1 holds 1 and A2 holds 20, so a condition with the limit 10 tells them apart.
 */
const NUMBERS = `<sheetData><row><c><v>1</v></c></row><row><c><v>20</v></c></row></sheetData>`;
/**
 * Two rules on A2:A5. The formula is written for the first cell, A2, so it refers to B2 there, to
 * B3 in A3 and so on.
 */
const RULES = `<conditionalFormatting sqref="A2:A5"><cfRule type="expression" dxfId="0" priority="2"><formula>B2&gt;1</formula></cfRule>
  <cfRule type="iconSet" priority="3"><iconSet iconSet="3Arrows"><cfvo type="percent" val="0"/><cfvo type="num" val="5"/><cfvo type="num" val="9"/></iconSet></cfRule></conditionalFormatting>`;

beforeEach(async () => {
  await openInPage({ sheets: { Data: NUMBERS + RULES, More: NUMBERS } });
  // Lets the store include the unsaved draft in the styles that it shows, which `isColored` relies
  // on before anything is saved.
  conditionalStylesStore.preview = (context) => draft.write(context);
  // Selects A1:A2. A draft that begins without a rule takes these cells, and several tests count
  // on that.
  selectionStore.updateSelection([0, 0, 1, 0]);
});
afterEach(() => service.destroy());

/**
 * Reads the rules saved in the workbook, so a draft doesn't count here.
 */
const rules = () => rulesOf(commandManager.model.worksheet[0]!);
/**
 * Edits the workbook past the draft, to see how an open draft reacts.
 */
const change = (edit: Parameters<typeof commandManager.change<unknown>>[1]) => commandManager.change({}, edit);
/**
 * Tells whether a condition changes the look of the cell in column A. Rows count from zero.
 */
const isColored = (row: number) => !!conditionalStylesStore.shownConditionAt?.(row, 0)?.changes.length;

it("shows a new rule on the sheet at once, and saves it in one undo step", () => {
  draft.begin();
  draft.change({ values: ["10", ""] });
  // 1 isn't above 10 but 20 is, so only A2 is coloured, while the workbook still has its two
  // rules.
  expect([isColored(0), isColored(1), rules().length]).toEqual([false, true, 2]);
  draft.cancel();
  expect([isColored(1), commandManager.canUndo]).toEqual([false, false]);

  draft.begin();
  draft.change({ values: ["10", ""] });
  expect([draft.save(), draft.isOpen, rules().length]).toEqual([true, false, 3]);
  commandManager.undo();
  // A single undo removes the rule and leaves nothing more to undo, so the edits of the draft made
  // no steps of their own.
  expect([rules().length, commandManager.canUndo]).toEqual([2, false]);
});

// Each case gives the changes to a new draft and the errors expected by field. The match is
// partial, so further errors may occur: in the last case all three stops hold the same text, but
// one is checked.
it.each<[Partial<RuleForm>, object]>([
  [{ values: ["", ""] }, { value0: "empty" }],
  [{ values: ["=1+", ""] }, { value0: "broken" }],
  [{ operator: "between", values: ["1", "=A1:A3"] }, { value1: "range_result" }],
  [{ values: ["=A1:A3*2", ""] }, { value0: "range_result" }],
  [{ type: "expression", formula: 'IMPORTRANGE("a";"A1")=1' }, { formula: "forbidden_function" }],
  [{ type: "expression", formula: "НЕТТАКОЙ(A1)" }, { formula: "unknown_name" }],
  [{ type: "beginsWith" }, { text: "empty" }],
  [{ ranges: [], values: ["1", ""] }, { ranges: "no_cells" }],
  [
    { type: "colorScale", stops: [0, 1, 2].map(() => ({ type: "num", text: "x", color: "#FF0000" })) as never },
    { stop1: "no_number" },
  ],
])("refuses to save %j", (changes, faults) => {
  draft.begin();
  draft.change(changes);
  // A refused save leaves the editor open and the workbook as it was.
  expect([draft.save(), draft.isOpen, rules().length]).toEqual([false, true, 2]);
  expect(draft.faults).toMatchObject(faults);
});

it("adjusts the draft when rows are inserted, and closes it when its rule or sheet is removed", () => {
  draft.begin(rules()[0]);
  // Inserts two rows at the top, so A2:A5 moves to A4:A7 and B2 to B4.
  change((context) => insertRows(context, 0, 0, 1));
  expect([toSqref(draft.form.ranges), ruleTitle(draft.form)]).toEqual([["A4:A7"], "=B4>1"]);
  // Moves the draft to A9:A12. The formula goes along with the first cell, five rows from B4 to
  // B9, and the row inserted next makes that B10 and A10:A13.
  draft.change({ ranges: [[8, 0, 11, 0]] });
  change((context) => insertRows(context, 0, 0));
  expect(ruleTitle(draft.form)).toBe("=B10>1");
  draft.save();
  expect(rules().map(({ ranges, rule }) => [toSqref(ranges), rule.type])).toEqual([
    [["A10:A13"], "expression"],
    [["A5:A8"], "iconSet"],
  ]);

  draft.begin();
  draft.change({ values: ["1", ""] });
  draft.save();
  draft.begin(rules()[0]);
  // Undoes the save, which removes the very rule that the draft is editing.
  commandManager.undo();
  expect(draft.isOpen).toBe(false);
  // A draft of a new rule has no saved rule that could vanish, but it depends on its sheet.
  draft.begin();
  change((context) => deleteSheet(context, 0));
  expect(draft.isOpen).toBe(false);
});

it("removes cells from the draft that are cut to another sheet", () => {
  draft.begin();
  draft.change({
    ranges: [
      [0, 0, 0, 0],
      [3, 0, 3, 0],
    ],
  });
  // Cuts A4 and pastes it into C8 of the second sheet, so only A1 is left in the draft.
  change((context) => buildClipboardRange(context, [0, 3, 0, 3, 0], [1, 7, 2, 7, 2], { cut: true }));
  expect(toSqref(draft.form.ranges)).toEqual(["A1"]);
});

it("changes the style of a rule with an unknown function in its formula", () => {
  const formulaList = [{ v_: "UNHEARD(B2)>1" }];
  change((context) =>
    changeConditionalFormats(context, 0, {
      add: [{ ranges: [[1, 0, 1, 0]], rule: { type: "expression", formulaList } }],
    }),
  );
  // The added rule comes first in the list, ahead of the two from the file.
  draft.begin(rules()[0]);
  // Moving from A2 to A5 must shift B2 to B5, even though the function is unknown. The same kind
  // of name is refused when it is typed into a new rule.
  draft.change({ style: { font: { b: true } }, ranges: [[4, 0, 4, 0]] });
  expect(draft.save()).toBe(true);
  expect(rules()[0]!.rule).toMatchObject({ formulaList: [{ v_: "UNHEARD(B5)>1" }], dxfId: expect.any(Number) });
});

// Uses the icon set, whose icons and limits must survive an edit that touches nothing but the
// cells.
it("keeps all other properties of a rule if only its ranges change", () => {
  draft.begin(rules()[1]);
  draft.change({ ranges: [[0, 0, 1, 0]] });
  draft.save();
  expect(rules().find(({ rule }) => rule.iconSet)).toMatchObject({ ranges: [[0, 0, 1, 0]], rule: { priority: 3 } });
});

it("draws the inner borders of a rule between its cells", () => {
  const style = withRuleBorder({}, "inner");
  expect([style.border, ruleBorderOf(style), ruleBorderOf(withRuleBorder({}, "all"))]).toMatchObject([
    { horizontal: { style: "thin" }, vertical: { style: "thin" } },
    "inner",
    "all",
  ]);
});

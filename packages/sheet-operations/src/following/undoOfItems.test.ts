/*
 * Edits a shared workbook as two users and then undoes everything, to check which conditional
 * formats remain. The edits are committed in order on a sheet with one rule at A1, and the rules
 * must end up equal to those before sharing.
 */
import { SharedWorkbook } from "@zorvy/instructions/testing";
import { rangeOf } from "@zorvy/ranges";
import { expect, test } from "vitest";
import { addConditionalFormatting, deleteConditionalFormattingRule } from "../conditionalFormats/conditionalFormats.ts";
import { rulesOf } from "../conditionalFormats/ruleIndexOf.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { runOperation } from "../testing/runOperation.ts";
import { at, edit, openSheet } from "../testing/sheetFixtures.ts";

type Operation = (context: InstructionContext) => unknown;

const addRule =
  (cells: string): Operation =>
  (context) =>
    addConditionalFormatting(context, 0, { ranges: [rangeOf(at(cells))], rule: { type: "containsBlanks" } });

const deleteRule =
  (cells: string): Operation =>
  (context) => {
    // A list with one range gives the same text as that range, so this finds the rule that covers
    // exactly these cells.
    const rule = rulesOf(context.worksheet(0)).find(({ ranges }) => `${ranges}` === `${rangeOf(at(cells))}`);
    deleteConditionalFormattingRule(context, 0, rule!);
  };

// The last list names users, not edits. With `[1, 0, 0]`, A1 returns, D1 returns, and D1 goes
// again. With `[0, 1]`, undoing the deletion must not revive a rule whose addition is already
// undone.
test.each<[string, (readonly [user: number, Operation])[], undone: number[]]>([
  [
    "its user has deleted it, and another one that of the sheet",
    [
      [0, addRule("D1")],
      [0, deleteRule("D1")],
      [1, deleteRule("A1")],
    ],
    [1, 0, 0],
  ],
  [
    "another user has deleted it",
    [
      [0, addRule("D1")],
      [1, deleteRule("D1")],
    ],
    [0, 1],
  ],
])("a new rule is gone, and the sheet has its own, once all is undone after %s", async (_, edits, undone) => {
  const model = edit(await openSheet("<row><c><v>1</v></c></row>"), addRule("A1"));
  const shared = new SharedWorkbook(model);
  for (const [user, operate] of edits) shared.commit(user, runOperation(shared.model, operate)!);
  for (const user of undone) shared.replay(user, "undo");
  expect(rulesOf(shared.model.worksheet[0]!)).toEqual(rulesOf(model.worksheet[0]!));
});

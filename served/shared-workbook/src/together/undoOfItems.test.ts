/*
 * Puts lists of sheet items through seeded random series of additions and deletions by two users,
 * then has those users undo everything and redo everything. Each kind of item supplies its own way
 * to add, remove and read, and one test drives them all against a SharedWorkbook. The undos must
 * bring back the starting list and the redos the edited one, so the redo half relies on the undo
 * half having run first.
 */
import { rangeOf } from "@zorvy/ranges";
import {
  addDefinedName,
  type InstructionContext,
  insertPicture,
  mergeSelections,
  removeDataValidations,
  removeDefinedName,
  removeDrawing,
  removeHyperlinksInPath,
  rulesOf,
  saveValidation,
  setHyperlink,
  setNote,
  unmergeCells,
} from "@zorvy/sheet-operations";
import {
  addConditionalFormatting,
  at,
  cellAt,
  DOT,
  deleteConditionalFormattingRule,
  edit,
  openSheet,
  runOperation,
  testHost,
} from "@zorvy/sheet-operations/testing";
import { Dice } from "@zorvy/utils/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { expect, test } from "vitest";
import type { DoAgain } from "../history/cutInTime.ts";
import { doAgain } from "../mending/doAgain.ts";
import { SharedWorkbook } from "../testing/SharedWorkbook.ts";

/** Items of one list, by the columns on which they lie or after which they are called. */
interface List {
  readonly add: (context: InstructionContext, column: string) => unknown;
  /**
   * Gets both keys of an item, and each kind uses the one its operation needs: rules and pictures
   * go by index, the others by column. The index counts in the order that `read` returns.
   */
  readonly remove: (context: InstructionContext, column: string, index: number) => unknown;
  /**
   * Each text must begin with the column letter, since the test takes its first character as the
   * column to remove: "D2", "D2:D3" and "D_2" all give "D".
   */
  readonly read: (model: SpreadsheetModel) => readonly (string | undefined)[];
  /** Whether the order of the items says nothing. */
  readonly isUnordered?: boolean;
}

const again: DoAgain = (model, steps) => doAgain(model, testHost, steps);

const lists: Readonly<Record<string, List>> = {
  rules: {
    add: (context, column) =>
      addConditionalFormatting(context, 0, { ranges: [rangeOf(at(`${column}2`))], rule: { type: "containsBlanks" } }),
    remove: (context, _, index) => deleteConditionalFormattingRule(context, 0, rulesOf(context.worksheet(0))[index]!),
    // The range belongs to the formatting block and not to the rule, hence the step through
    // `cfIndex`.
    read: ({ worksheet: [sheet] }) =>
      rulesOf(sheet!).map(({ cfIndex }) => `${sheet!.conditionalFormatting[cfIndex]!.sqref}`),
  },
  links: {
    add: (context, column) => setHyperlink(context, at(`${column}2`), { location: "Data!A1" }),
    remove: (context, column) => removeHyperlinksInPath(context, at(`${column}2`), { keepsLook: true }),
    read: ({ worksheet: [sheet] }) => sheet!.hyperlinks.hyperlink.map(({ ref }) => ref),
  },
  notes: {
    add: (context, column) => setNote(context, cellAt(`${column}2`), column),
    remove: (context, column) => setNote(context, cellAt(`${column}2`), ""),
    read: ({ worksheet: [sheet] }) => sheet!.comments.commentList.comment.map(({ ref }) => ref),
  },
  validations: {
    add: (context, column) =>
      saveValidation(context, { id: "", sheetIndex: 0, type: "list", value: [column], paths: [at(`${column}2`)] }),
    remove: (context, column) => removeDataValidations(context, 0, [rangeOf(at(`${column}2`))]),
    read: ({ worksheet: [sheet] }) => sheet!.dataValidations.dataValidation.map(({ sqref }) => `${sqref}`),
  },
  "merged cells": {
    add: (context, column) => mergeSelections(context, 0, [rangeOf(at(`${column}2:${column}3`))]),
    remove: (context, column) => unmergeCells(context, [at(`${column}2:${column}3`)]),
    read: ({ worksheet: [sheet] }) => sheet!.mergeCells.mergeCell.map(({ ref }) => ref),
    isUnordered: true,
  },
  pictures: {
    add: (context, column) => {
      // The path from `at` holds sheet, row and column, so "D2" gives column index 3, and row
      // index 1 is row 2.
      const rect = { colIndex: at(`${column}2`)[2], colOffset: 0, rowIndex: 1, rowOffset: 0, width: 9, height: 9 };
      insertPicture(context, 0, DOT, rect, `${column}2`);
    },
    remove: (context, _, index) => removeDrawing(context, 0, index),
    read: ({ worksheet: [sheet] }) => sheet!.drawing.wsDr.anchors.map(({ pic }) => pic?.nvPicPr?.cNvPr?.name),
  },
  names: {
    add: (context, column) => addDefinedName(context, { name: `${column}_2`, ref: "Data!$A$1" }),
    remove: (context, column) => removeDefinedName(context, { name: `${column}_2` }),
    read: ({ workbook }) => workbook.definedNames.definedName.map(({ name }) => name),
  },
};

test.each(Object.keys(lists))(
  "%s come and go with their own author's undo and redo, in whatever order two users have added, deleted and taken back some",
  async (kind) => {
    const { add, remove, read, isUnordered } = lists[kind]!;
    const itemsOf = (model: SpreadsheetModel) => (isUnordered ? [...read(model)].sort() : read(model));
    const addTo = (column: string) => (context: InstructionContext) => add(context, column);
    // These three items are in the model before it is shared, so no user's undo covers their
    // addition, though users may delete them.
    const model = edit(await openSheet("<row><c><v>1</v></c></row>"), ...["A", "B", "C"].map(addTo));
    for (let seed = 0; seed < 80; seed++) {
      const dice = new Dice(seed);
      const shared = new SharedWorkbook(model, again);
      const columns = ["D", "E", "F", "G"];
      // One entry for each edit, naming its author: [0, 1, 0] has user 0 make the first and third
      // edits. There are at most four edits, so the four free columns suffice.
      const users = Array.from({ length: 2 + dice.below(3) }, () => dice.below(2));
      for (const user of users) {
        const present = read(shared.model);
        const index = dice.below(present.length);
        // With nothing left to delete, the edit has to be an addition, and `index` goes unused.
        const isRemoval = present.length > 0 && dice.oneIn(2);
        const operate = isRemoval
          ? (context: InstructionContext) => remove(context, present[index]![0]!, index)
          : addTo(columns.shift()!);
        shared.commit(user, runOperation(shared.model, operate)!);
      }
      const edited = itemsOf(shared.model);
      for (const [way, end] of [
        ["undo", itemsOf(model)],
        ["redo", edited],
      ] as const) {
        const left = [...users];
        // Draws one author at a time until each edit has had its replay. With [0, 1, 0] the calls
        // may go 1, 0, 0; which of user 0's edits comes first is left to the shared workbook.
        while (left.length) shared.replay(left.splice(dice.below(left.length), 1)[0]!, way);
        expect([itemsOf(shared.model), shared.refused], `after ${way} in series ${seed}`).toEqual([end, []]);
      }
    }
  },
);

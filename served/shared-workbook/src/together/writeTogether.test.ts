/*
 * Checks that a redo is refused when it would overwrite cells that another user's undo has
 * restored. Two SharingUser copies start from the same numbers and exchange their edits: user 0
 * makes the first, user 1 the second on top of it, and both then undo, the later edit first. User
 * 1's redo must leave both copies as they were at the start.
 */
import type { CellPath, RangePath } from "@zorvy/ranges";
import {
  buildClipboardRange,
  clearAll,
  clearContents,
  fillRange,
  type InstructionContext,
  replaceInCells,
  setCellValues,
} from "@zorvy/sheet-operations";
import { at, mapCells, openSheet, runOperation, testHost } from "@zorvy/sheet-operations/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { expect, test } from "vitest";
import type { DoAgain } from "../history/cutInTime.ts";
import { doAgain } from "../mending/doAgain.ts";
import { SharingUser } from "../testing/SharingUser.ts";

type Operation = (context: InstructionContext) => unknown;

const again: DoAgain = (model, steps) => doAgain(model, testHost, steps);
/**
 * Replaces the sheet index at the front of the path, so there("C1") is C1 on the second sheet.
 * `with` is typed as returning a plain array, hence the cast.
 */
const there = (text: string): RangePath => at(text).with(0, 1) as unknown as RangePath;
const paste =
  (from: RangePath, to: RangePath, cut = false): Operation =>
  (context) =>
    buildClipboardRange(context, from, to, { cut });
/**
 * The values go down column A from A1: type(9, 8) puts 9 in A1 and 8 in A2.
 */
const type =
  (...values: (string | number)[]): Operation =>
  (context) =>
    setCellValues(
      context,
      values.map((value, row) => ({ path: [0, row, 0] satisfies CellPath, value })),
    );
const clear: Operation = (context) => clearContents(context, [at("A1:A2")]);
const replace: Operation = (context) =>
  replaceInCells(context, [{ path: at("A1"), isFormula: false }], { text: "1", isCaseSensitive: false, value: "10" });

/** The cells A1:A3 hold 1, 2 and 3, and those of the other sheet 4, 5 and 6. */
const openNumbers = () => {
  const rows = (first: number) =>
    [0, 1, 2].map((at) => `<row r="${at + 1}"><c><v>${first + at}</v></c></row>`).join("");
  return openSheet(rows(1), { sheets: { Other: `<sheetData>${rows(4)}</sheetData>` } });
};
const look = (model: SpreadsheetModel) =>
  [0, 1].flatMap((sheet) => mapCells("A1:C3", ([, row, col]) => testHost.displayedText(model, [sheet, row, col])));

// The labels name the redone edit first, but the operations stand the other way round, in the
// order in which they run. In the fourth row A1 goes from 1 to "Total" to 9; the undos give
// "Total" and then 1, which a redo of 9 would overwrite.
test.each<[string, string, Operation, Operation]>([
  ["typing", "a cut", paste(at("A1"), at("C1"), true), type(9)],
  ["typing", "a cut to another sheet", paste(at("A1:A2"), there("C1"), true), type(9, 8)],
  ["typing", "clearing", clear, type(9)],
  ["typing", "typing", type("Total"), type(9)],
  ["a paste", "a paste", paste(at("A3"), at("A1")), paste(there("A1:A2"), at("A1"))],
  ["a cut", "clearing", clear, paste(there("A1"), at("A1"), true)],
  [
    "filling",
    "clearing all",
    (context) => clearAll(context, [at("A2")]),
    (context) => fillRange(context, at("A1"), at("A1:A2")),
  ],
  ["clearing", "replacing", replace, clear],
])(
  "redo of %s doesn't replace what another user's undo of %s has brought back, also at that moment",
  async (_, __, theirs, own) => {
    const start = await openNumbers();
    // When false, user 0's undo is still unsent while user 1 redoes, so the two cross on their
    // way.
    for (const isKnown of [true, false]) {
      const users = [new SharingUser(start, again), new SharingUser(start, again)] as const;
      const send = () => [0, 1].forEach((user) => void users[user]!.sendTo([users[1 - user]!]));
      for (const [at, operate] of [theirs, own].entries()) {
        users[at]!.edit(runOperation(users[at]!.model, operate)!.cmd.bundle);
        send();
      }
      users[1].replay("undo");
      send();
      users[0].replay("undo");
      if (isKnown) send();
      users[1].replay("redo");
      send();
      expect(users[1].isRefused).toBe(true);
      for (const { model } of users) expect(look(model)).toEqual(look(start));
    }
  },
);

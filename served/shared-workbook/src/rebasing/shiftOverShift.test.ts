/*
 * Tries out, with random but repeatable edits, how two users' insertions and deletions of cells
 * combine and whether undoing restores the sheet. Each case starts a new `SharedWorkbook` from the
 * one `model`, which therefore has to stay unchanged, and commits what `applyBundle` makes of the
 * random steps. The first test works out its expected numbers without any shifting; the others
 * compare the end of all undoing with the starting model. Failure messages name the seed, which is
 * enough to repeat a case.
 */
import { applyBundle, type EditInstruction, SheetOp } from "@zorvy/instructions";
import { cellTextsOf, workbookOf } from "@zorvy/instructions/testing";
import { cellText, type RangePath, ShiftAxis, WHOLE_SHEET } from "@zorvy/ranges";
import { unwrap } from "@zorvy/utils";
import { Dice } from "@zorvy/utils/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { SharedWorkbook } from "../testing/SharedWorkbook.ts";

const [ROWS, COLUMNS] = [9, 5];
const numbers = Array.from({ length: ROWS * COLUMNS }, (_, at) => [Math.floor(at / COLUMNS), at % COLUMNS] as const);
/**
 * Each number tells where it began: 43 was in row 4, column 3, counted from zero. The sum takes in
 * 20, 30, 40 and 50, from rows in the middle, so edits can hit its range inside or at either edge.
 */
const model = workbookOf({
  Data: { cells: Object.fromEntries(numbers.map(([row, col]) => [cellText(row, col), row * 10 + col])) },
  Totals: { cells: { A1: "=SUM(Data!A3:A6)" } },
});

/** The columns of a sheet from the top down, without blanks. */
function columnsOf(shared: SpreadsheetModel): number[][] {
  const columns: number[][] = Array.from({ length: COLUMNS }, () => []);
  const { sheetData } = shared.worksheet[0]!;
  // Rows are dropped here, so only the order within a column counts, not how far cells have moved.
  sheetData.walk(WHOLE_SHEET, (row, col) => void columns[col]!.push(sheetData.numberAt(row, col)), { byColumns: true });
  return columns;
}

test("what two users delete at the same moment is gone once, and each brings back what only he has deleted", () => {
  for (let seed = 0; seed < 200; seed++) {
    const dice = new Dice(seed);
    // Paths stay within the data: `top` is at most 5 and `bottom` at most 3 more, which is row 8,
    // the last one. A -1 for the columns stands for whole rows.
    const paths = [0, 1].map((): RangePath => {
      const [top, left] = [dice.below(ROWS - 3), dice.below(COLUMNS - 1)];
      const bottom = top + dice.below(4);
      return dice.oneIn(2) ? [0, top, -1, bottom, -1] : [0, top, left, bottom, left + dice.below(COLUMNS - left)];
    });
    // Whole rows aren't torn by what moves only some of their own cells.
    const [rows, cells] = paths.toSorted((one, other) => one[2] - other[2]) as [RangePath, RangePath];
    // Sorting by the left column puts whole rows first, so `rows` holds them if just one path is
    // of that kind.
    if (rows[2] < 0 && cells[2] >= 0 && cells[1] <= rows[3] && cells[3] >= rows[1]) continue;
    const isIn = ([, top, left, bottom, right]: RangePath, row: number, col: number) =>
      row >= top && row <= bottom && (left < 0 || (col >= left && col <= right));
    // Deleting closes gaps upwards, so what remains is simply the other numbers of each column in
    // their old order.
    const without = (...gone: RangePath[]) =>
      Array.from({ length: COLUMNS }, (_, col) =>
        numbers.flatMap(([row, at]) =>
          at === col && !gone.some((path) => isIn(path, row, col)) ? row * 10 + col : [],
        ),
      );
    const [first, second] = paths.map((path) =>
      unwrap(applyBundle(model, { bundle: [{ t: SheetOp.DeleteCells, path, md: ShiftAxis.Y }] })),
    );
    for (const undone of [0, 1]) {
      const shared = new SharedWorkbook(model);
      shared.commitAtOnce(0, first!, second!);
      const found = [columnsOf(shared.model)];
      for (const user of [undone, 1 - undone]) {
        shared.replay(user, "undo");
        found.push(columnsOf(shared.model));
      }
      // After the first undo, cells that both have deleted must still be gone, as the other user's
      // deletion stands.
      const expected = [without(...paths), without(paths[1 - undone]!), without()];
      expect(found, `${seed}: ${paths.join(" and ")}, ${undone} undone first`).toEqual(expected);
    }
  }
});

test("cells come and go across columns that another user inserts or deletes, and both can be undone and redone", () => {
  for (let seed = 0; seed < 200; seed++) {
    const dice = new Dice(seed);
    const [top, left, column] = [dice.below(ROWS), dice.below(COLUMNS - 1), dice.below(COLUMNS)];
    // At least two columns wide, so the single column of the other step can't cover the whole
    // strip. It may reach past the data, up to column 7.
    const right = left + 1 + dice.below(COLUMNS - 1);
    const shift = (path: RangePath, md: ShiftAxis) =>
      ({ t: dice.pick([SheetOp.InsertCells, SheetOp.DeleteCells]), path, md }) as EditInstruction;
    const steps = [
      shift([0, top, left, top + dice.below(2), right], ShiftAxis.Y),
      shift([0, -1, column, -1, column], ShiftAxis.X),
    ];
    const [first, second] = dice.oneIn(2) ? steps : steps.toReversed();
    for (const undone of [0, 1]) {
      const shared = new SharedWorkbook(model);
      const apply = (step: EditInstruction) => unwrap(applyBundle(shared.model, { bundle: [step] }));
      // For odd seeds both steps are applied to the same model before either is committed.
      // Otherwise the second one is applied to the sheet that the first has already changed.
      if (seed % 2) shared.commitAtOnce(0, apply(first!), apply(second!));
      else for (const [user, step] of [first!, second!].entries()) shared.commit(user, apply(step));
      const both = cellTextsOf(shared.model);
      for (const user of [undone, 1 - undone]) shared.replay(user, "undo");
      expect(cellTextsOf(shared.model), `${seed}: undone`).toEqual(cellTextsOf(model));
      // Redoing runs in reverse: who undid last redoes first.
      for (const user of [1 - undone, undone]) shared.replay(user, "redo");
      expect(cellTextsOf(shared.model), `${seed}: redone`).toEqual(both);
      expect(shared.refused, `${seed}`).toEqual([]);
    }
  }
});

test("rows come back in their order, and into sums, when two users have inserted and deleted some among them", () => {
  // Blanks at the end read as zeros and are cut off. Column 1 suits this, since its numbers, 1 to
  // 81, all end in 1 and lose no digit.
  const rowsOf = ({ worksheet }: SpreadsheetModel) =>
    Array.from({ length: 20 }, (_, row) => worksheet[0]!.sheetData.numberAt(row, 1))
      .join(" ")
      .replace(/[ 0]+$/, "");
  for (let seed = 0; seed < 200; seed++) {
    const dice = new Dice(seed);
    const shared = new SharedWorkbook(model);
    const change = () => {
      const top = dice.below(7);
      const t = dice.oneIn(3) ? SheetOp.InsertCells : SheetOp.DeleteCells;
      const path: RangePath = [0, top, -1, top + dice.below(3), -1];
      return unwrap(applyBundle(shared.model, { bundle: [{ t, path, md: ShiftAxis.Y }] }));
    };
    if (dice.oneIn(2)) shared.commitAtOnce(0, change(), change());
    else for (const user of [0, 1]) shared.commit(user, change());
    for (let more = dice.below(4); more > 0; more--) shared.commit(dice.below(2), change());
    const first = dice.below(2);
    // One user takes back everything before the other starts, so undoing also has to pass over
    // edits that came later and still stand.
    for (const user of [first, 1 - first]) while (shared.replay(user, "undo"));
    const found = [rowsOf(shared.model), cellTextsOf(shared.model, 1)];
    expect(found, `seed ${seed}`).toEqual([rowsOf(model), cellTextsOf(model, 1)]);
  }
});

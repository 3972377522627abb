/*
 * Checks how a secured range at B2:C5 reacts to instructions: it follows shifts and sheet moves,
 * blocks changes that would tear or delete it, and determines which section ids an instruction
 * carries.
 */
import { ShiftAxis } from "@zorvy/ranges";
import { unwrap } from "@zorvy/utils";
import { expect, test } from "vitest";
import type { EditInstruction } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { applyAndCheck, rangePathOf, workbookOf } from "../testing/workbookOf.ts";
import { applyBundle } from "./applyBundle.ts";

const { X, Y } = ShiftAxis;
/**
 * Two sheets are needed, because a workbook with a single sheet refuses to move or delete it.
 */
const model = {
  ...workbookOf({ A: {}, B: {} }),
  sections: { pay: { id: "pay", c_: [{ path: rangePathOf("B2:C5") }] } },
};

// Inserting rows 3:4 stretches the range by two rows to C7, while deleting rows 4:9 takes its last
// two rows and leaves B2:C3. B6 lies just below, so nothing changes there.
test.each<[EditInstruction, string, number?]>([
  [{ t: SheetOp.InsertCells, path: rangePathOf("B6"), md: Y }, "B2:C5"],
  [{ t: SheetOp.InsertCells, path: rangePathOf("A1:A9"), md: X }, "C2:D5"],
  [{ t: SheetOp.InsertCells, path: rangePathOf("3:4"), md: Y }, "B2:C7"],
  [{ t: SheetOp.DeleteCells, path: rangePathOf("4:9"), md: Y }, "B2:C3"],
  [{ t: SheetOp.MoveWorksheet, path: [0], newId: 1 }, "B2:C5", 1],
])("a secured range is adjusted for %j", (instruction, range, sheet = 0) => {
  expect(applyAndCheck(model, instruction).sections!.pay!.c_).toEqual([{ path: rangePathOf(range, sheet) }]);
});

// A3:A9 would push rows 3 to 5 of the range aside but not row 2, and C5 or B1 would shift one of
// its two columns. The last case names a section that A1 doesn't touch.
test.each<[EditInstruction, string]>([
  [
    { t: SheetOp.InsertCells, path: rangePathOf("A3:A9"), md: X },
    "Cannot insert cells if it intersects security section",
  ],
  [{ t: SheetOp.InsertCells, path: rangePathOf("C5"), md: Y }, "Cannot insert cells if it intersects security section"],
  [{ t: SheetOp.DeleteCells, path: rangePathOf("B1"), md: Y }, "Security, can not transform path"],
  [{ t: SheetOp.DeleteCells, path: rangePathOf("B:C"), md: X }, "Security, can not transform path"],
  [{ t: SheetOp.DeleteWorksheet, path: [0] }, "Security, can not transform path"],
  [{ t: SheetOp.UpdateCells, path: rangePathOf("A1"), rows: [], sIds: ["pay"] }, "Issue with sIds"],
])("a secured range prevents %j", (instruction, message) => {
  expect(applyBundle(model, { bundle: [instruction] })).toMatchObject({
    error: { message: expect.stringContaining(message) },
  });
});

test("an instruction contains the section that it changes, and a placeholder only if it already named that section", () => {
  const write = { t: SheetOp.UpdateCells, path: rangePathOf("A1:B2"), rows: [] } as const;
  const { cmd } = unwrap(
    applyBundle(model, {
      bundle: [
        { ...write, uPh: 1 },
        { ...write, sIds: ["pay"], uPh: 2 },
      ],
    }),
  );
  // Both writes reach B2, so both get the id; the first loses `uPh` because it named no section.
  expect(cmd.bundle).toEqual([
    { ...write, sIds: ["pay"] },
    { ...write, sIds: ["pay"], uPh: 2 },
  ]);
});

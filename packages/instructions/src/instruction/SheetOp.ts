import { ShiftKind } from "@zorvy/ranges";

/** The kinds of instructions. These strings are stored and sent, so they must never change. */
export const SheetOp = {
  UpdateElement: "ue",
  InsertElement: "ie",
  DeleteElement: "de",
  MoveElement: "me",
  UpdateCells: "uc",
  InsertCells: ShiftKind.Insertion,
  DeleteCells: ShiftKind.Deletion,
  UpdateColumns: "ucolp",
  UpdateRows: "urowp",
  AddWorksheet: "aw",
  DeleteWorksheet: "dw",
  MoveWorksheet: "uwid",
} as const;

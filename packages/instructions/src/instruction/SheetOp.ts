import { ShiftKind } from "@zorvy/ranges";

/** What an instruction does to a workbook. The texts are stored and sent: they never change. */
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

import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { InstructionContext } from "../context/InstructionContext.ts";
import type { SheetContext } from "../context/SheetContext.ts";
import { mendTables } from "../shifts/mendTables.ts";
import { followNewNames } from "./followNewNames.ts";

type Steps = readonly EditInstruction[];

/** What lets a workbook agree with itself again where an edit has met what others have done. Its `steps` have led here from `before`. */
export function mendWorkbook(
  host: SheetContext,
  before: SpreadsheetModel,
  after: SpreadsheetModel,
  steps: Steps,
): Steps {
  const context = new InstructionContext(after, host);
  followNewNames(context, before);
  mendTables(context, before, steps);
  // Others may still undo what they have made of that.
  return context.steps.map((step) => (step.t === SheetOp.UpdateElement ? { ...step, sideEffect: true } : step));
}

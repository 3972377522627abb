import { isPlainObject } from "@zorvy/utils";
import type { EditInstruction } from "./EditInstruction.ts";
import { SheetOp } from "./SheetOp.ts";

const OPS: readonly unknown[] = Object.values(SheetOp);

/**
 * Whether something from outside can be an instruction at all. Whether it fits the workbook shows when it is applied.
 */
export function isEditInstruction(value: unknown): value is EditInstruction {
  if (!isPlainObject(value) || !OPS.includes(value.t) || !Array.isArray(value.path)) return false;
  return value.path.every((step) => typeof step === "string" || typeof step === "number");
}

import { isPlainObject } from "@zorvy/utils";
import type { EditInstruction } from "./EditInstruction.ts";
import { SheetOp } from "./SheetOp.ts";

const OPS: readonly unknown[] = Object.values(SheetOp);

/**
 * Whether data from another user can be an instruction. Whether it is valid for the workbook is only known when it is
 * applied.
 */
export function isEditInstruction(value: unknown): value is EditInstruction {
  if (!isPlainObject(value) || !OPS.includes(value.t) || !Array.isArray(value.path)) return false;
  return value.path.every((step) => typeof step === "string" || typeof step === "number");
}

import { isPlainObject } from "@zorvy/utils";
import type { EditInstruction } from "./EditInstruction.ts";

const KINDS: Readonly<Record<EditInstruction["t"], true>> = {
  ue: true,
  ie: true,
  de: true,
  me: true,
  uc: true,
  ac: true,
  dc: true,
  ucolp: true,
  urowp: true,
  aw: true,
  dw: true,
  uwid: true,
};

/** Whether something from outside can be an instruction at all. Whether it fits the workbook shows when it is applied. */
export function isEditInstruction(value: unknown): value is EditInstruction {
  if (!isPlainObject(value) || !Object.hasOwn(KINDS, `${value.t}`) || !Array.isArray(value.path)) return false;
  return value.path.every((step) => typeof step === "string" || typeof step === "number");
}

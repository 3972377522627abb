import { isPlainObject } from "@zorvy/utils";
import type { EditInstruction } from "./EditInstruction.ts";

/** Answers the value itself to leave a field alone. */
export type FieldMap = (name: string, value: unknown) => unknown;

/** Plain data with other values in some fields, however deep. What has none of them stays the same object. */
export function mapFields<Value>(value: Value, map: FieldMap): Value {
  if (!Array.isArray(value) && !isPlainObject(value)) return value;
  let copy: Record<string, unknown> | undefined;
  for (const [name, held] of Object.entries(value)) {
    const mapped = map(name, held);
    const next = mapped === held ? mapFields(held, map) : mapped;
    if (next !== held)
      (copy ??= Object.assign(Array.isArray(value) ? [] : {}, value) as Record<string, unknown>)[name] = next;
  }
  return (copy as Value) ?? value;
}

/** The same for the node or the field that an instruction puts into the model. */
export function mapContent(instruction: EditInstruction, map: FieldMap): EditInstruction {
  if (instruction.t === "ie") return { ...instruction, content: mapFields(instruction.content, map) };
  if (instruction.t !== "ue" || instruction.v === undefined) return instruction;
  return { ...instruction, v: mapFields({ [instruction.prop]: instruction.v }, map)[instruction.prop] };
}

import { isPlainObject } from "@zorvy/utils";
import type { ModelPath } from "@zorvy/workbook";
import type { EditInstruction } from "./EditInstruction.ts";
import { SheetOp } from "./SheetOp.ts";

/**
 * Returns a replacement for a field's value, or the value itself to keep it. `trail` contains the names of all fields
 * that lead to the value, such as "drawing.from.row". It omits indexes and `v_`, and uses the tag for an element
 * without a node.
 */
export type FieldMap = (name: string, value: unknown, trail: string) => unknown;

/** Returns plain data with some fields replaced, at any depth. Objects without changes are reused. */
export function mapFields<Value>(value: Value, map: FieldMap, trail = ""): Value {
  const isList = Array.isArray(value);
  if (!isList && !isPlainObject(value)) return value;
  const tag = isList ? undefined : elementTagOf(value);
  if (tag) trail += `.${tag}`;
  let copy: Record<string, unknown> | undefined;
  for (const [name, held] of Object.entries(value)) {
    const inner = isList || name === "v_" || (tag && /^(content|children|c_)$/.test(name)) ? trail : `${trail}.${name}`;
    const mapped = map(name, held, inner);
    const next = mapped === held ? mapFields(held, map, inner) : mapped;
    if (next !== held) (copy ??= Object.assign(isList ? [] : {}, value) as Record<string, unknown>)[name] = next;
  }
  return (copy as Value) ?? value;
}

/** Returns an instruction with some fields of its content replaced. */
export function mapContent(instruction: EditInstruction, map: FieldMap): EditInstruction {
  if (instruction.t === SheetOp.InsertElement) {
    return { ...instruction, content: mapFields(instruction.content, map, trailOf(instruction.path)) };
  }
  if (instruction.t !== SheetOp.UpdateElement || instruction.v === undefined) return instruction;
  const { path, prop, v } = instruction;
  const trail = trailOf([...path, prop]);
  const mapped = map(prop, v, trail);
  return { ...instruction, v: mapped === v ? mapFields(v, map, trail) : mapped };
}

/** Returns the tag of an element that has no node. */
export function elementTagOf({ __tag, t_ }: Record<string, any>): string | undefined {
  return __tag ?? (t_?.includes(":") ? t_ : undefined);
}

/** Returns the names of the fields in a path, in the format for `FieldMap`. */
function trailOf(path: ModelPath): string {
  return path.filter((step) => !/^(\d+|v_)$/.test(`${step}`)).join(".");
}

import { isPlainObject } from "@zorvy/utils";
import type { ModelPath } from "@zorvy/workbook";
import type { EditInstruction } from "./EditInstruction.ts";
import { SheetOp } from "./SheetOp.ts";

/**
 * Returns the value itself to leave a field alone. The trail names the fields that lead to the value, as
 * "drawing.from.row": indexes aren't in it, and the text of a node goes by the node's name. An element without a node
 * is named by its tag.
 */
export type FieldMap = (name: string, value: unknown, trail: string) => unknown;

/** Plain data with other values in some fields, however deep. What has none of them stays the same object. */
export function mapFields<Value>(value: Value, map: FieldMap, trail = ""): Value {
  const isList = Array.isArray(value);
  if (!isList && !isPlainObject(value)) return value;
  const tag = isList ? undefined : tagOf(value);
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

/** An instruction with other values in some fields of what it puts into the model. */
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

/** The tag of an element that has no node. */
export function tagOf({ __tag, t_ }: Record<string, any>): string | undefined {
  return __tag ?? (t_?.includes(":") ? t_ : undefined);
}

/** The fields that lead to a place, as a `FieldMap` is told them. */
function trailOf(path: ModelPath): string {
  return path.filter((step) => !/^(\d+|v_)$/.test(`${step}`)).join(".");
}

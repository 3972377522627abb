/*
 * Narrows an update by comparing its value with what the registered node holds now, so it must run
 * before the instruction is applied.
 */
import { type TreeInstruction, TreeOp, toData } from "@zorvy/document-editor/editing";
import { isPlainObject } from "@zorvy/utils";
import { getValueAt, modelNodeRegistry } from "@zorvy/zizove";
import { changesBetween } from "./replica/changesBetween.ts";

/** Replaces an update of a whole record by updates of its changed members. */
export function toMemberUpdates(instruction: TreeInstruction): TreeInstruction[] {
  if (instruction[0] !== TreeOp.Update) return [instruction];
  const [op, id, path, value] = instruction;
  const before = toData(getValueAt(modelNodeRegistry.get(id)!, path));
  // Without a record on both sides, for example when one is null, there are no members to compare,
  // and the instruction stays whole.
  if (!isPlainObject(before) || !isPlainObject(value)) return [instruction];
  return Array.from(changesBetween(before, value, path), ([member, changed]) => [op, id, member, changed]);
}

/*
 * Splits an update by diffing its new value against the current one in the node registry; other
 * instructions pass through unchanged.
 */
import { type TreeInstruction, TreeOp, toData } from "@zorvy/document-editor/editing";
import { isPlainObject } from "@zorvy/utils";
import { getValueAt, modelNodeRegistry } from "@zorvy/zizove";
import { changesBetween } from "./replica/changesBetween.ts";

/** An update of a whole record as updates of those members that it changes. */
export function toMembers(instruction: TreeInstruction): TreeInstruction[] {
  if (instruction[0] !== TreeOp.Update) return [instruction];
  const [op, id, path, value] = instruction;
  // This must still be the old value: once the instruction is applied, there is no difference left
  // to find.
  const before = toData(getValueAt(modelNodeRegistry.get(id)!, path));
  if (!isPlainObject(before) || !isPlainObject(value)) return [instruction];
  return Array.from(changesBetween(before, value, path), ([member, changed]) => [op, id, member, changed]);
}

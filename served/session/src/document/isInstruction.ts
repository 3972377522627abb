/*
 * Checks the shape of received instructions before they are used as such. `isInstruction` takes
 * the first array element as the operation, looks up its list in `operands` and applies one check
 * to each position. The `Empty` operation can carry further instructions, so the check calls
 * itself for those.
 */
import { type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import { isPlainObject } from "@zorvy/utils";

type Check = (value: unknown) => boolean;

const text: Check = (value) => typeof value === "string";
/**
 * Refuses negative numbers, fractions and anything beyond the safe integer range.
 */
const count: Check = (value) => Number.isSafeInteger(value) && (value as number) >= 0;
/**
 * An empty array passes, too.
 */
const path: Check = (value) => Array.isArray(value) && value.every(text);
const snapshot: Check = (value) => isPlainObject(value) && text((value as { _id?: unknown })._id);
const record: Check = (value) => isPlainObject(value);
const textOrRecord: Check = (value) => text(value) || record(value);
const instructions: Check = (value) => Array.isArray(value) && value.every(isInstruction);
const anything: Check = () => true;
/** JSON has no `undefined`, so `null` is accepted as well. */
const optional =
  (check: Check): Check =>
  (value) =>
    value === undefined || value === null || check(value);

/** The checks for the operands of each instruction. */
const operands: Readonly<Record<TreeOp, readonly Check[]>> = {
  [TreeOp.Insert]: [text, snapshot],
  [TreeOp.Delete]: [text, optional(text), optional(count)],
  [TreeOp.Move]: [text, text],
  [TreeOp.Update]: [text, path, anything, optional(count)],
  [TreeOp.Split]: [text, text, optional(record)],
  [TreeOp.Union]: [text, optional(text), optional(count)],
  [TreeOp.SplitText]: [text, text, count, optional(record)],
  [TreeOp.InsertText]: [text, count, text],
  [TreeOp.DeleteText]: [text, count, count],
  [TreeOp.DeleteTextAll]: [text],
  [TreeOp.CreateNode]: [snapshot],
  [TreeOp.RemoveNode]: [text],
  [TreeOp.Empty]: [optional(textOrRecord), optional(text), optional(path), optional(text), optional(instructions)],
  [TreeOp.Panic]: [],
};

/**
 * Whether a received value is a well-formed instruction. Whether it fits the document is checked when it is applied.
 */
export function isInstruction(value: unknown): value is TreeInstruction {
  if (!Array.isArray(value)) return false;
  const [op, ...rest] = value;
  // Only own keys count, so a received name such as "toString" finds no inherited property.
  const checks = Object.hasOwn(operands, op) ? operands[op as TreeOp] : undefined;
  // Surplus operands are refused. Missing ones are checked as `undefined`: `Delete` with one text
  // passes, since its other two operands are optional, but `Insert` with one text fails for want
  // of a snapshot.
  return checks !== undefined && rest.length <= checks.length && checks.every((check, index) => check(rest[index]));
}

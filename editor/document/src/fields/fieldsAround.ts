import { ComputedField, type CursorLike, FieldLockNode, type ModelTreeNode, nodesBetween, Range } from "@zorvy/zizove";
import { characterAfter, characterBefore, cursorBefore } from "../positions/positions.ts";
import { caretRange } from "../positions/rangeBetween.ts";

/**
 * Returns the fields and links that contain a node, the innermost first. Includes the node itself if it is a field that
 * counts as one character.
 */
export function fieldsAround(node: ModelTreeNode): FieldLockNode[] {
  return [node, ...node.anchorMeta.allRefs()].filter(
    (field): field is FieldLockNode => field instanceof FieldLockNode && isFieldInUse(field),
  );
}

/** Returns the fields that contain all of a range. For a caret, includes fields that begin or end there. */
export function fieldsAt({ from, to, isCaret }: Range): FieldLockNode[] {
  if (!isCaret) return fieldsAround(from.node).filter((field) => fieldsAround(to.node).includes(field));
  const sides = [characterAfter(from), characterBefore(from)];
  const fields = new Set(sides.flatMap((side) => (side ? fieldsAround(side.from.node) : [])));
  // A field around both sides of the caret also contains the fields that end between them.
  return [...fields].sort((a, b) => Number(a.dependents.has(b)) - Number(b.dependents.has(a)));
}

/** If a paragraph contains only one field, returns the range from its start to the paragraph mark. */
export function fieldOnlyParagraphRange(cursor: CursorLike): Range | undefined {
  const { parent } = cursor.node;
  const field = fieldsAt(caretRange(cursor)).find((found) => found.parent === parent && found.end.parent === parent);
  if (!field) return undefined;
  const inside = new Set([field, ...nodesBetween(field, field.end), field.end]);
  const isAlone = [...parent!.stableChildren].every((node) => inside.has(node) || node.isSentinel || !node.length);
  return isAlone ? new Range(cursorBefore(field), cursorBefore(parent!.tail!)) : undefined;
}

/** Whether a field has both markers and isn't marked as deleted. */
export function isFieldInUse(field: FieldLockNode): boolean {
  return field.isAlive && field.hasRoot && !field.del;
}

/**
 * Whether a field has a stored result that can be updated. Page numbers in headers are computed by the layout instead.
 */
export function isUpdatable(field: unknown): field is ComputedField {
  return field instanceof ComputedField && isFieldInUse(field) && field.isCached && !field.fldLock;
}

/** Returns the displayed content of a field, without text marked as deleted. */
export function contentOfField(field: FieldLockNode): ModelTreeNode[] {
  return [...nodesBetween(field, field.end)].filter((node) => node.length > 0 && !node.del);
}

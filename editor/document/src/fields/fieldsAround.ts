import { ComputedField, type CursorLike, FieldLockNode, type ModelTreeNode, nodesBetween, Range } from "@zorvy/zizove";
import { before, characterAfter, characterBefore } from "../places/places.ts";
import { caretRange } from "../places/rangeBetween.ts";

/** The fields and links that a node stands in, the innermost first. One that counts as a character is its own. */
export function fieldsAround(node: ModelTreeNode): FieldLockNode[] {
  return [node, ...node.anchorMeta.allRefs()].filter(
    (field): field is FieldLockNode => field instanceof FieldLockNode && isStanding(field),
  );
}

/** The fields that have all of a range in them. A caret is also in those at whose edge it stands. */
export function fieldsAt({ from, to, isCaret }: Range): FieldLockNode[] {
  if (!isCaret) return fieldsAround(from.node).filter((field) => fieldsAround(to.node).includes(field));
  const sides = [characterAfter(from), characterBefore(from)];
  const fields = new Set(sides.flatMap((side) => (side ? fieldsAround(side.from.node) : [])));
  // What is around both sides is around what ends between them.
  return [...fields].sort((a, b) => Number(a.dependents.has(b)) - Number(b.dependents.has(a)));
}

/** A paragraph that holds nothing but one field, from that to its mark. */
export function fieldOnlyParagraphRange(cursor: CursorLike): Range | undefined {
  const { parent } = cursor.node;
  const field = fieldsAt(caretRange(cursor)).find((found) => found.parent === parent && found.end.parent === parent);
  if (!field) return undefined;
  const inside = new Set([field, ...nodesBetween(field, field.end), field.end]);
  const isAlone = [...parent!.stableChildren].every((node) => inside.has(node) || node.isSentinel || !node.length);
  return isAlone ? new Range(before(field), before(parent!.tail!)) : undefined;
}

/** Whether a field has both its ends, and nobody has deleted it as a tracked change. */
export function isStanding(field: FieldLockNode): boolean {
  return field.isAlive && field.hasRoot && !field.del;
}

/** Whether a field has a result that can be brought up to date. A header works out its page numbers by itself. */
export function isUpdatable(field: unknown): field is ComputedField {
  return field instanceof ComputedField && isStanding(field) && field.isCached && !field.fldLock;
}

/** What a field shows now, without what tracked changes have deleted. */
export function contentOfField(field: FieldLockNode): ModelTreeNode[] {
  return [...nodesBetween(field, field.end)].filter((node) => node.length > 0 && !node.del);
}

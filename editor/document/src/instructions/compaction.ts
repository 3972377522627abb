import { countLeading } from "@zorvy/utils";
import { TextIdentity } from "@zorvy/zizove";
import { type DeleteText, type InsertText, type NodeRef, type TreeInstruction, TreeOp } from "./Instruction.ts";

type Bundle = readonly TreeInstruction[];
type Deletion = [position: number, count: number];
type Insertion = [position: number, text: string];

/** Returns a shorter equivalent if the bundle only types or deletes text, otherwise the bundle itself. */
export function compact(bundle: Bundle): Bundle {
  const typingFrom = bundle.findIndex(([op]) => op !== TreeOp.Delete && op !== TreeOp.DeleteText);
  if (typingFrom < 0) return compactDeletions(bundle);
  const typing = bundle.slice(typingFrom);
  const compacted = foldTyping(typing) ?? compactTyping(typing);
  return compacted ? [...bundle.slice(0, typingFrom), ...compacted] : bundle;
}

/**
 * Joins adjacent deletions. In the input and the result, each position refers to the text after the previous deletions.
 */
export function mergeDeletions(deletions: readonly Deletion[]): Deletion[] {
  const merged: Deletion[] = [];
  for (const [position, count] of deletions) {
    if (!count) continue;
    const at = countLeading(merged, ([other]) => other < position);
    let end = at;
    let total = count;
    // The deletion absorbs the earlier ones that it touches.
    for (; end < merged.length && merged[end]![0] <= position + count; end++) total += merged[end]![1];
    merged.splice(at, end - at, [position, total]);
    for (const later of merged.slice(at + 1)) later[0] -= count;
  }
  return merged;
}

/** Joins insertions that touch or are inside each other. */
export function mergeInsertions(insertions: readonly Insertion[]): Insertion[] {
  const merged: Insertion[] = [];
  for (const [position, text] of insertions) {
    if (!text) continue;
    const at = countLeading(merged, ([start, other]) => start + other.length < position);
    const entry = merged[at];
    if (entry && entry[0] <= position) entry[1] = inserted(entry[1], position - entry[0], text);
    else merged.splice(at, 0, [position, text]);
    for (const later of merged.slice(at + 1)) later[0] += text.length;
  }
  return merged;
}

/** Deletions of text come first, because its node may be deleted afterwards. */
function compactDeletions(bundle: Bundle): Bundle {
  const byNode = new Map<NodeRef, Deletion[]>();
  for (const instruction of bundle) {
    if (instruction[0] !== TreeOp.DeleteText) continue;
    const [, node, offset, length] = instruction;
    byNode.set(node, [...(byNode.get(node) ?? []), [offset, length]]);
  }
  const texts = [...byNode].flatMap(([node, deletions]) =>
    mergeDeletions(deletions).map((deletion): DeleteText => [TreeOp.DeleteText, node, ...deletion]),
  );
  return [...texts, ...bundle.filter(([op]) => op === TreeOp.Delete)];
}

function foldTyping(bundle: Bundle): Bundle | undefined {
  const first = bundle[0];
  const rest: Bundle = bundle.slice(1);
  if (first?.[0] !== TreeOp.Insert || first[2]._typeName !== TextIdentity._typeName) return undefined;
  const [, target, snapshot] = first;
  if (!isTypingInto(snapshot._id, rest)) return undefined;
  const value = rest.reduce((value, [, , offset, text]) => inserted(value, offset, text), snapshot.value ?? "");
  return [[TreeOp.Insert, target, { ...snapshot, value }]];
}

function compactTyping(bundle: Bundle): Bundle | undefined {
  const node = bundle[0]![1] as NodeRef;
  if (!isTypingInto(node, bundle)) return undefined;
  const insertions = mergeInsertions(bundle.map(([, , offset, text]) => [offset, text]));
  return insertions.map((insertion): InsertText => [TreeOp.InsertText, node, ...insertion]);
}

function isTypingInto(node: NodeRef, bundle: Bundle): bundle is readonly InsertText[] {
  return bundle.every(([op, target]) => op === TreeOp.InsertText && target === node);
}

function inserted(text: string, offset: number, insertion: string): string {
  return text.slice(0, offset) + insertion + text.slice(offset);
}

import type { JoinChange } from "./JoinChange.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import type { TextEntry, TextItem } from "./TextEntry.ts";
import { type TextRoot, textStartOf } from "./TextRoot.ts";
import { TextSpan } from "./TextSpan.ts";
import { TextSplit } from "./TextSplit.ts";
import type { TextRange, TextStart } from "./TextStart.ts";

/** The pieces after `start` in the same node, with the splits in them that have no effect. */
export function textStartsAfter(start: TextStart): TextStart[] {
  const texts = start.owner!.texts!;
  return texts.slice(texts.indexOf(start) + 1).flatMap((piece) => [piece, ...splitsAfter(piece.item)]);
}

/** The pieces that begin within a range of text, without the first. */
export function* textStartsWithin({ start, end }: TextRange): Generator<TextStart> {
  for (let { next } = start.item; next && next !== end; { next } = next)
    if (isStart(next)) yield next.value as TextSplit;
}

/** The join of the text that begins at `start` with the previous one, or `undefined`. */
export function joinStartingAt(start: TextStart | TextEntry | undefined): JoinChange | undefined {
  if (!start || !("home" in start)) return undefined;
  return nodesJoinedAt([start])[0]?.joinedBy as JoinChange | undefined;
}

/** The nodes that began at these starts before they were joined with others. */
export function nodesJoinedAt(starts: readonly TextStart[]): ReplicaNode[] {
  return starts.flatMap((at) => (at.home?.mergedInto && at.home.joinedAt === at ? at.home : []));
}

/**
 * The node that begins before an item and is now part of another node. A node that was joined long ago may already be
 * forgotten.
 */
export function joinedHalfBefore(item: TextItem): ReplicaNode | undefined {
  const halfAt = (place: TextItem) => (place.sequence!.owner as TextRoot).halfAt(place);
  let half = halfAt(item.prev!);
  if (!half || half.parent) return half;
  const start = textStartOf(item);
  const texts = start.owner!.texts!;
  for (let at = texts.indexOf(start); at > 0 && half && !half.parent; at--) half = halfAt(lastItemOf(texts[at - 1]!));
  return half?.parent && half;
}

/** The visible characters up to where the next node begins, or began before it was joined. */
export function* charactersFrom({ item }: TextStart): Generator<TextSpan> {
  for (let { next } = item; next && !isStart(next); { next } = next) {
    const { value } = next;
    if (value instanceof TextSpan && next.exists) yield value;
    if (value instanceof TextSplit && value.home.joinedAt === value) return;
  }
}

/** The splits without effect up to the end of the piece of text. */
export function* splitsAfter(item: TextItem): Generator<TextSplit> {
  for (let { next } = item; next && !isStart(next); next = next.next)
    if (next.value instanceof TextSplit) yield next.value;
}

export function lastItemOf({ item: start }: TextStart): TextItem {
  let last = start;
  while (last.next && !isStart(last.next)) last = last.next;
  return last;
}

/**
 * Whether an item has characters that no event can restore. They may still determine the position of other items.
 */
export function isPermanentlyDeleted({ value }: TextItem): boolean {
  return value instanceof TextSpan && value.stable && !value.exists;
}

/** Whether any item after this one can be visible again. */
export function hasRestorableItemAfter(item: TextItem): boolean {
  let { next } = item;
  while (next && isPermanentlyDeleted(next)) ({ next } = next);
  return next !== undefined;
}

/** Whether a piece of text begins here. */
export function isStart({ value }: TextItem): boolean {
  return value instanceof TextSplit && value.owner !== undefined;
}

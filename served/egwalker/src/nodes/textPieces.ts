import type { JoinChange } from "./JoinChange.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import { TextCut } from "./TextCut.ts";
import type { TextEntry, TextItem } from "./TextEntry.ts";
import { startOf, type TextRoot } from "./TextRoot.ts";
import { TextSpan } from "./TextSpan.ts";
import type { TextRange, TextStart } from "./TextStart.ts";

/** The pieces behind one, in the same node. */
export function startsBehind(start: TextStart): TextStart[] {
  const texts = start.owner!.texts!;
  return texts.slice(texts.indexOf(start) + 1).flatMap((piece) => [piece, ...cutsBehind(piece.item)]);
}

/** The pieces that begin in a stretch of text, behind its own start. */
export function* startsWithin({ start, end }: TextRange): Generator<TextStart> {
  for (let { next } = start.item; next && next !== end; { next } = next) if (isStart(next)) yield next.value as TextCut;
}

/** What has joined the text that begins there, if one does, with the one before. */
export function joinAt(start: TextStart | TextEntry | undefined): JoinChange | undefined {
  if (!start || !("home" in start)) return undefined;
  return joinedAt([start])[0]?.joinedBy as JoinChange | undefined;
}

/** The nodes that began there before they were joined with others. */
export function joinedAt(starts: readonly TextStart[]): ReplicaNode[] {
  return starts.flatMap((at) => (at.home?.mergedInto && at.home.joinedAt === at ? at.home : []));
}

/**
 * The node that begins in front of an item, if it is one with another node now. One that was joined long ago may be
 * gone.
 */
export function halfBefore(item: TextItem): ReplicaNode | undefined {
  const halfAt = (place: TextItem) => (place.sequence!.owner as TextRoot).halfAt(place);
  let half = halfAt(item.prev!);
  if (!half || half.parent) return half;
  const start = startOf(item);
  const texts = start.owner!.texts!;
  for (let at = texts.indexOf(start); at > 0 && half && !half.parent; at--) half = halfAt(lastIn(texts[at - 1]!));
  return half?.parent && half;
}

/** The letters that exist up to where the next node begins, or did before it was joined with others. */
export function* lettersAt({ item }: TextStart): Generator<TextSpan> {
  for (let { next } = item; next && !isStart(next); { next } = next) {
    const { value } = next;
    if (value instanceof TextSpan && next.exists) yield value;
    if (value instanceof TextCut && value.home.joinedAt === value) return;
  }
}

/** The cuts that have no effect, up to the end of the piece of text. */
export function* cutsBehind(item: TextItem): Generator<TextCut> {
  for (let { next } = item; next && !isStart(next); next = next.next)
    if (next.value instanceof TextCut) yield next.value;
}

export function lastIn({ item: start }: TextStart): TextItem {
  let last = start;
  while (last.next && !isStart(last.next)) last = last.next;
  return last;
}

/** Whether these are letters that no event can bring back. They may still tell where something else is. */
export function isGone({ value }: TextItem): boolean {
  return value instanceof TextSpan && value.stable && !value.exists;
}

/** Whether anything else stands behind an item. */
export function mayReturnBehind(item: TextItem): boolean {
  let { next } = item;
  while (next && isGone(next)) ({ next } = next);
  return next !== undefined;
}

/** Whether another piece of text begins here. */
export function isStart({ value }: TextItem): boolean {
  return value instanceof TextCut && value.owner !== undefined;
}

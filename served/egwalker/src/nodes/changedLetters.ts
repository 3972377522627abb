import type { Control } from "../controls/Control.ts";
import type { CounterKey } from "../controls/ControlledValue.ts";
import { DeltaControl } from "../controls/DeltaControl.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import { TextSpan } from "./TextSpan.ts";
import type { TextStore } from "./TextStore.ts";
import { UpdateChange } from "./UpdateChange.ts";

const REMOVALS: readonly CounterKey[] = ["decCounter", "rejectCounter", "strikeCounter"];

/** A place in a text that the document shows. */
export interface TextPosition {
  readonly id: string;
  readonly index: number;
}

/** Letters that the document shows, in the text that has them now. */
export interface TypedLetters extends TextPosition {
  readonly text: string;
  readonly opId: string;
}

/** What has become of letters that an event has left to stand for the same ones beside them, which it has deleted. */
export interface HeldLetters {
  /** Whether who has typed them has undone that. */
  readonly areUndone: boolean;
  /** Those that somebody has deleted. */
  readonly gone: readonly object[];
  /** The ops that have typed what stands right beside these letters, or the deleted ones. */
  readonly beside: readonly string[];
}

/** What an event has typed, as far as it is there. */
export function typedLetters(controls: Iterable<Control>, texts: TextStore): TypedLetters[] {
  return presentLetters(spansOf(controls, ["incCounter"]), texts);
}

/** What an event has typed, and what it has removed, also if somebody has undone that. */
export function undoneLetters(controls: Iterable<Control>): { typed: object[]; removed: object[] } {
  const all = [...controls];
  return { typed: spansOf(all, ["incCounter"], true), removed: spansOf(all, REMOVALS, true) };
}

/** Those letters that are there. */
export function presentLetters(letters: Iterable<object>, texts: TextStore): TypedLetters[] {
  return Array.from(letters).flatMap((span) => {
    if (!(span instanceof TextSpan && span.exists && span.item.sequence)) return [];
    const { node, index } = texts.placeOf({ item: span.item, offset: 0 });
    return node.deepExists ? { id: node.id, index, text: span.text, opId: span.opId } : [];
  });
}

/** What an event has deleted, or proposes to delete. Two events that have done so with the same letters have some of these in common. */
export function removedLetters(controls: Iterable<Control>): object[] {
  return spansOf(controls, REMOVALS);
}

/** Where letters were that are gone. Of a text that went with them, the places beside it. */
export function placesOfRemoved(letters: Iterable<object>, texts: TextStore): TextPosition[] {
  return Array.from(letters).flatMap((span) => {
    if (!(span instanceof TextSpan && span.item.sequence)) return [];
    const { node, index } = texts.placeOf({ item: span.item, offset: 0 });
    if (node.deepExists) return { id: node.id, index };
    const { previousSibling: previous, nextSibling: next } = node;
    return [
      ...(previous?.isText ? [{ id: previous.id, index: texts.textOf(previous).length }] : []),
      ...(next?.isText ? [{ id: next.id, index: 0 }] : []),
    ];
  });
}

/** The node that the document shows where a letter is, or was: its text, or what has held that. */
export function shownHolderOf(letter: object, texts: TextStore): string | undefined {
  if (!(letter instanceof TextSpan && letter.item.sequence)) return undefined;
  let node: ReplicaNode | undefined = texts.placeOf({ item: letter.item, offset: 0 }).node;
  while (node && !node.deepExists) node = node.parent;
  return node?.id;
}

/** The letters that an event names, also if somebody has undone it. */
export function namedLetters(controls: Iterable<Control>): object[] {
  return spansOf(controls, ["holdCounter"], true);
}

/** What an event has made a part of a proposal, though it was there already: letters, and the names of other leaves and of ends. */
export function proposedParts(controls: Iterable<Control>): unknown[] {
  const all = [...controls];
  const updates = all.flatMap((control) => (control instanceof DeltaControl ? control.target : []));
  const others = updates.flatMap((update) => (update instanceof UpdateChange && update.proposes) || []);
  return [...spansOf(all, ["proposeCounter"], true), ...others];
}

/** Nothing for an event that has left none, or was undone. */
export function heldLetters(controls: Iterable<Control>): HeldLetters | undefined {
  const all = [...controls];
  const deleted = new Set(spansOf(all, ["decCounter"]));
  const both = spansOf(all, ["holdCounter"]);
  const held = both.filter((span) => !deleted.has(span));
  if (!held.length) return undefined;
  const known = new Set(both);
  return {
    areUndone: held.some((span) => span.incCounter <= 0),
    gone: held.filter((span) => !span.exists),
    beside: both.flatMap((span) =>
      (["prev", "next"] as const).flatMap((way) => {
        let item = span.item[way];
        while (item && !item.exists) item = item[way];
        return item?.value instanceof TextSpan && !known.has(item.value) ? item.value.opId : [];
      }),
    ),
  };
}

/** The letters of which the event has more of a counter, unless that was undone. */
function spansOf(controls: Iterable<Control>, keys: readonly CounterKey[], isUndoneToo = false): TextSpan[] {
  return Array.from(controls).flatMap((control) => {
    const isMeant =
      control instanceof DeltaControl && (isUndoneToo || control.amount > 0) && keys.includes(control.key);
    return isMeant && control.target instanceof TextSpan ? control.target : [];
  });
}

import type { TreeInstruction } from "@zorvy/document-editor/editing";
import { type EditEvent, type EventManager, pageOf, undoneLetters } from "@zorvy/egwalker";
import { controlsOfWords } from "./controlsOfWords.ts";

type Events = EventManager<TreeInstruction, never>;

/** What somebody has taken away by undo, or as he did again what he had undone. */
interface TakenByUndo {
  readonly letters: readonly object[];
  /** The events that have done so. */
  readonly undoing: readonly string[];
  /** The first one that is undone, and all events that it doesn't follow. */
  readonly since: readonly string[];
}

/**
 * Returns what an event has taken away together with those before it by which the same page has undone something, as a step of undo may need several.
 * Nothing for one that undoes none.
 */
export function takenByUndo(events: Events, id: string): TakenByUndo | undefined {
  if (events.get(id)?.undoOf === undefined) return undefined;
  const all = events.events;
  const ofPage = all.filter((event) => pageOf(event.id) === pageOf(id));
  const before = ofPage.slice(0, ofPage.findIndex((event) => event.id === id) + 1);
  const undoing = before.slice(before.findLastIndex(({ undoOf }) => undoOf === undefined) + 1);
  const undone = new Set<string>();
  const letters = undoing.flatMap((event) => {
    const { first, isDoneAgain } = findUndone(events, event);
    undone.add(first);
    const { typed, removed } = undoneLetters(controlsOfWords(events, event.id));
    return isDoneAgain ? removed : typed;
  });
  const earliest = all.find((event) => undone.has(event.id));
  return {
    letters,
    undoing: undoing.map((event) => event.id),
    since: events.after(earliest?.frontier ?? []),
  };
}

/** Leaves out the events behind which the same page has gone on undoing. */
export function withoutEarlierUndos(events: Events, ids: readonly string[]): string[] {
  const goingOn = new Map<string, boolean>();
  const isLast = (id: string) => {
    const isUndoing = events.get(id)?.undoOf !== undefined;
    const isFollowed = goingOn.get(pageOf(id)) === true;
    goingOn.set(pageOf(id), isUndoing);
    return !(isUndoing && isFollowed);
  };
  return ids.toReversed().filter(isLast).reverse();
}

/** Returns the event that somebody has undone at first, and whether this one does it again. One that undoes none is that itself. */
export function findUndone(
  events: Events,
  { id, undoOf }: EditEvent<TreeInstruction>,
): { first: string; isDoneAgain: boolean } {
  const undone = undoOf === undefined ? undefined : events.get(undoOf);
  if (!undone) return { first: id, isDoneAgain: true };
  const { first, isDoneAgain } = findUndone(events, undone);
  return { first, isDoneAgain: !isDoneAgain };
}

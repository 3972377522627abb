import type { TreeInstruction } from "@zorvy/document-editor/editing";
import { type EventManager, eventOf, type TypedLetters, undoneLetters } from "@zorvy/egwalker";
import { controlsOfWords } from "./controlsOfWords.ts";
import type { DocumentReplica } from "./replica/DocumentReplica.ts";

interface Returned extends TypedLetters {
  readonly letter: object;
  /** The event that was undone. */
  readonly undone: string;
}

/**
 * Returns the letters that are back since these events were undone and run together with what somebody has written there, if `isSince` holds for that
 * event and the undone one. What was written beside a word that has gone with them was meant for that, and goes on with the one that is back.
 */
export function findStuckLetters(
  events: EventManager<TreeInstruction, never>,
  replica: DocumentReplica,
  undoneEvents: readonly string[],
  isSince: (writing: string, undone: string) => boolean,
): object[] {
  const back: Returned[] = [];
  const lost: object[] = [];
  for (const undone of undoneEvents) {
    const { typed, removed } = undoneLetters(controlsOfWords(events, undone));
    for (const letter of [...removed, ...typed]) {
      const [place] = replica.presentLetters([letter]);
      if (place) back.push({ ...place, letter, undone });
      else lost.push(letter);
    }
  }
  if (!back.length) return [];
  const { spaced } = replica;
  const places = replica.placesOfRemoved(lost);
  return joinTouching(back).flatMap((letters) => {
    const [first, last] = [letters[0]!, letters.at(-1)!];
    const [start, end] = [first.index, last.index + last.text.length];
    if (places.some(({ id, index }) => id === first.id && (index === start || index === end))) return [];
    const isMeant = (op: string | undefined, undone: string) => Boolean(op) && isSince(eventOf(op!), undone);
    const writersBeside = (isSkipped?: (op: string) => boolean) =>
      spaced.writersBeside(events, first, { id: last.id, index: end }, isSkipped);
    // They may have been a part of the word that the others have written into.
    const around = writersBeside((op) => isMeant(op, first.undone) || isMeant(op, last.undone));
    const isMet = writersBeside().some(
      (op, side) => isMeant(op, (side ? last : first).undone) && around[side] === undefined,
    );
    return isMet ? letters.map(({ letter }) => letter) : [];
  });
}

/** Returns letters that stand side by side as one. */
export function joinTouching<Letters extends TypedLetters>(letters: readonly Letters[]): Letters[][] {
  const stretches: Letters[][] = [];
  for (const next of letters.toSorted((a, b) => (a.id < b.id ? -1 : a.id > b.id ? 1 : a.index - b.index))) {
    const last = stretches.at(-1)?.at(-1);
    if (last?.id === next.id && last.index + last.text.length === next.index) stretches.at(-1)!.push(next);
    else stretches.push([next]);
  }
  return stretches;
}

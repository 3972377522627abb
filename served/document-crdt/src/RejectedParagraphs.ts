import { type NodeRef, type TreeInstruction, TreeOp, withRevisionsOf } from "@zorvy/document-editor/editing";
import { type EventManager, pageOf, removedLetters, type TypedLetters, undoneLetters } from "@zorvy/egwalker";
import { idGenerator } from "@zorvy/signals";
import { modelNodeRegistry } from "@zorvy/zizove";
import { controlsOfWords } from "./controlsOfWords.ts";
import type { DocumentReplica } from "./replica/DocumentReplica.ts";
import { verdictsIn } from "./verdictsIn.ts";

/** Begins another paragraph with what the user has written into a rejected one. */
export interface NewParagraph {
  readonly ops: TreeInstruction[];
  /** The latest events of the version in which the rejected one was there. */
  readonly frontier: readonly string[];
  /** The first event that has written these words. */
  readonly rest: string;
}

/**
 * Knows the new paragraphs in which the user was writing while others rejected them. What is left of his words would run into the paragraph before, so
 * it begins another one, as if he had done that himself before he heard of them.
 */
export class RejectedParagraphs {
  /** The latest events that he knew before others' came. */
  #frontier: readonly string[] | undefined;

  constructor(
    private readonly events: EventManager<TreeInstruction, never>,
    private readonly replica: DocumentReplica,
  ) {}

  /** To be called before others' events are merged into this version. */
  notePlaces(frontier: readonly string[]): void {
    this.#frontier = frontier;
  }

  /** To be called when they have been merged, and the beginnings of sentences are back. */
  take(): NewParagraph[] {
    const { events } = this;
    const frontier = this.#frontier;
    this.#frontier = undefined;
    const later = frontier ? events.after(frontier) : [];
    const others = later.filter((id) => pageOf(id) !== events.pageId);
    const rejected = others.flatMap((id) => rejectedIn(events.get(id)!.ops).map((ids) => [id, ...ids] as const));
    if (!rejected.length) return [];
    const own = [...frontier!, ...later.filter((id) => !others.includes(id))];
    const latest = own.filter((id) => !own.some((other) => events.get(other)?.frontier.includes(id)));
    const removed = others.flatMap((id) => removedLetters(controlsOfWords(events, id)));
    const written = rejected.map(([id]) => this.#writtenUnaware(id));
    events.takeOut(others);
    const begun = rejected.flatMap(([, before, paragraph], index) => {
      const first = this.#findFirst(paragraph, written[index]!, removed);
      return first ? { ops: this.#begin(before, paragraph, first), frontier: latest, rest: first.event } : [];
    });
    events.putBack(others);
    return begun;
  }

  /** The letters that the user has typed without knowing an event, as far as they are there, with the events that have done so. */
  #writtenUnaware(event: string): Map<object, string> {
    const { events, replica } = this;
    const unaware = events.events.filter(({ id }) => pageOf(id) === events.pageId && !events.isKnownTo(id, event));
    const letters = unaware.flatMap(({ id }) =>
      undoneLetters(controlsOfWords(events, id)).typed.map((typed) => [typed, id] as const),
    );
    return new Map(letters.filter(([typed]) => replica.presentLetters([typed]).length));
  }

  /** Returns the first of these letters in a paragraph. Nothing where others stay there, too: it isn't new, or not only his. */
  #findFirst(paragraph: NodeRef, written: ReadonlyMap<object, string>, removed: readonly object[]) {
    const { replica } = this;
    if (!replica.knows(paragraph)) return undefined;
    const texts = [...replica.childrenOf(paragraph)];
    const isHere = ({ id }: TypedLetters) => texts.includes(id);
    const lengthOf = (letters: readonly TypedLetters[]) => letters.reduce((sum, { text }) => sum + text.length, 0);
    const left = Array.from(written, ([typed, event]) =>
      replica.presentLetters([typed]).map((letters) => ({ ...letters, event })),
    )
      .flat()
      .filter(isHere);
    const gone = replica.presentLetters(new Set(removed)).filter(isHere);
    const all = texts.reduce((sum, id) => sum + (replica.isText(id) ? replica.textOf(id).length : 1), 0);
    if (lengthOf(left) + lengthOf(gone) < all) return undefined;
    return left.sort((a, b) => texts.indexOf(a.id) - texts.indexOf(b.id) || a.index - b.index)[0];
  }

  /** The end between the two is as much a proposal as the rejected one was. The text that others know stays in front of it. */
  #begin(before: NodeRef, paragraph: NodeRef, { id, index }: TypedLetters): TreeInstruction[] {
    const [text, next] = [modelNodeRegistry.getNextId(), modelNodeRegistry.getNextId()];
    const { ins } = this.replica.propertiesOf(idGenerator.tail(before));
    return [
      [TreeOp.SplitText, id, text, index],
      [TreeOp.Split, text, next],
      [TreeOp.Update, idGenerator.tail(paragraph), ["ins"], withRevisionsOf(next, { ins })!.ins],
    ];
  }
}

/** The paragraphs of which an event has rejected that they stand apart from the ones before. */
function rejectedIn(ops: readonly TreeInstruction[] = []): (readonly [before: NodeRef, paragraph: NodeRef])[] {
  if (!verdictsIn(ops).includes("reject")) return [];
  return ops.flatMap((op) => (op[0] === TreeOp.Union && op[2] ? [[op[1], op[2]] as const] : []));
}

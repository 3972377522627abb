import { isStep, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import { type EventManager, eventOf, heldLetters, pageOf, removedLetters, type TypedLetters } from "@zorvy/egwalker";
import { groupBy } from "@zorvy/utils";
import { modelNodeRegistry, TextIdentity } from "@zorvy/zizove";

type Events = EventManager<TreeInstruction, never>;

/**
 * Several users make the same correction at the same time. This sees to it that it stands in the text once: the words of one user stay, and those of
 * the others come back when these are undone or changed.
 */
export class EqualCorrections {
  /** The events that have put words away. */
  readonly #uniting = new Set<string>();

  /** Has to be told of each instruction. */
  note(instruction: TreeInstruction, opId: string): void {
    if (instruction[0] === TreeOp.Empty && !isStep(instruction) && "common" in instruction[1])
      this.#uniting.add(eventOf(opId));
  }

  /**
   * Returns events that have put away words whose like was undone since, or deleted by somebody who still saw both, or where somebody who saw
   * both has written on.
   */
  findNeedless(events: Events): string[] {
    return [...this.#uniting].filter((id) => {
      const held = heldLetters(events.controlsOf(id));
      if (!held) return false;
      const isUnknown = (other: string) =>
        events.get(other) !== undefined && !events.isKnownTo(other, id) && !events.isKnownTo(id, other);
      if (held.areUndone || held.beside.some((op) => isUnknown(eventOf(op)))) return true;
      if (!held.gone.length) return false;
      const gone = new Set(held.gone);
      const unknown = events.events.filter((event) => isUnknown(event.id));
      return unknown.some((event) => removedLetters(events.controlsOf(event.id)).some((letters) => gone.has(letters)));
    });
  }
}

/**
 * Returns what leaves one's own ones of the words that several have typed side by side, as one goes on writing there, and others may do so in
 * theirs who don't know of it. Nothing where they differ, or are tracked changes.
 */
export function uniteWords(letters: readonly TypedLetters[], own: ReadonlySet<TypedLetters>): TreeInstruction[] {
  const isTracked = letters.some(({ id }) => {
    const node = modelNodeRegistry.get(id);
    return !TextIdentity.is(node) || node.ins;
  });
  const authors = groupBy(letters, (typed) => (own.has(typed) ? "" : pageOf(typed.opId)));
  const texts = Array.from(authors.values(), (typed) => typed.map(({ text }) => text).join(""));
  if (isTracked || new Set(texts).size > 1) return [];
  // From the last to the first, as each of them moves what is behind it.
  const others = letters.filter((typed) => !own.has(typed)).reverse();
  return [
    ...letters.map(
      ({ id, index, text }): TreeInstruction => [TreeOp.Empty, { common: id, offset: index, length: text.length }],
    ),
    ...others.map(({ id, index, text }): TreeInstruction => [TreeOp.DeleteText, id, index, text.length]),
  ];
}

import type { AbstractNumbering } from "./AbstractNumbering.ts";
import type { Numbering } from "./Numbering.ts";

const none: readonly number[] = [];

/**
 * Counts the paragraphs of lists in the order of a text.
 *
 * Lists with one definition are counted together, as if they were one. A list that has a start of its own for a level
 * begins there when it first comes to that level.
 */
export class ListCounters {
  /** The counters of the last paragraph of each definition, from the outermost level to the paragraph's. */
  readonly #last = new Map<AbstractNumbering | undefined, readonly number[]>();
  /** The levels at which a list has begun anew, as bits. */
  readonly #begun = new Map<Numbering, number>();

  /**
   * The counters of the next paragraph, each from 1: its own level counts up, levels above that have no number yet have 1,
   * and those below begin again. Answers `known` itself when that says the same, so that equal paths stay one array.
   *
   * The caller says what the list's definition is: it knows, and finding out takes longer than counting.
   */
  next(
    list: Numbering,
    definition: AbstractNumbering | undefined,
    level: number,
    known: readonly number[] = none,
  ): readonly number[] {
    let previous = this.#last.get(definition) ?? none;
    if (list.lvlOverrides.size) previous = previous.slice(0, this.#findBeginning(list, level));

    const own = (previous[level] ?? 0) + 1;
    let path = known;
    let isKnown = known.length === level + 1 && known[level] === own;
    for (let i = 0; isKnown && i < level; i++) isKnown = known[i] === (previous[i] ?? 1);
    if (!isKnown) path = Array.from({ length: level + 1 }, (_, i) => (i === level ? own : (previous[i] ?? 1)));
    this.#last.set(definition, path);
    return path;
  }

  /** The outermost level, down to the paragraph's own, that begins anew with this paragraph. */
  #findBeginning(list: Numbering, level: number): number {
    let begun = this.#begun.get(list) ?? 0;
    let beginning = Number.POSITIVE_INFINITY;
    for (let i = level; i >= 0; i--) {
      if (begun & (1 << i) || !list.getLvlOverride(i)?.restartsList) continue;
      beginning = i;
      begun |= 1 << i;
    }
    this.#begun.set(list, begun);
    return beginning;
  }
}

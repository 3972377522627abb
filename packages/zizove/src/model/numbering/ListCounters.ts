import type { AbstractNumbering } from "./AbstractNumbering.ts";
import type { Numbering } from "./Numbering.ts";

const LEVEL_COUNT = 9;

interface LevelRules {
  readonly start: number;
  /** A paragraph at a level below this number restarts the numbering; 0 if none does. */
  readonly restartAbove: number;
  /** Whether the next paragraph of the list restarts the numbering. */
  willRestart: boolean;
}

/**
 * Numbers list paragraphs in document order.
 *
 * Lists with the same definition are numbered together, as if they were a single list. If a list overrides the start of
 * a level, it restarts at its first paragraph of that level.
 */
export class ListCounters {
  /** The last number of each level by definition; `undefined` for levels that restart. */
  readonly #numbers = new Map<AbstractNumbering | undefined, (number | undefined)[]>();
  readonly #rules = new Map<Numbering, readonly LevelRules[]>();

  /**
   * Returns the counters for the next paragraph, from the outermost level to its own. Each is 1 at the start of its
   * level. Returns `known` itself if the counters are equal, or `undefined` for an invalid level.
   *
   * `definition` is the definition of the list. It is a parameter because looking it up takes longer than numbering.
   */
  next(
    list: Numbering,
    definition: AbstractNumbering | undefined,
    level: number,
    known?: readonly number[],
  ): readonly number[] | undefined {
    const rules = this.#rulesOf(list);
    if (!rules[level]) return undefined;
    let numbers = this.#numbers.get(definition);
    if (!numbers) this.#numbers.set(definition, (numbers = []));

    let isKnown = known?.length === level + 1;
    for (let i = 0; i <= level; i++) {
      const rule = rules[i]!;
      if (rule.willRestart) numbers.length = i;
      rule.willRestart = false;
      const last = numbers[i];
      numbers[i] = last === undefined ? rule.start : last + Number(i === level);
      isKnown &&= known![i] === numbers[i]! - rule.start + 1;
    }
    for (let i = level + 1; i < numbers.length; i++) if (level < rules[i]!.restartAbove) numbers[i] = undefined;
    return isKnown ? known : numbers.slice(0, level + 1).map((number, i) => number! - rules[i]!.start + 1);
  }

  #rulesOf(list: Numbering): readonly LevelRules[] {
    let rules = this.#rules.get(list);
    if (!rules) {
      rules = Array.from({ length: LEVEL_COUNT }, (_, level) => ({
        start: list.getNumberingStyle("start", level) ?? 1,
        restartAbove: list.getNumberingStyle("lvlRestart", level) ?? level,
        willRestart: list.getLvlOverride(level)?.restartsList ?? false,
      }));
      this.#rules.set(list, rules);
    }
    return rules;
  }
}

import type { AbstractNumbering } from "./AbstractNumbering.ts";
import type { Numbering } from "./Numbering.ts";

const LEVEL_COUNT = 9;

/** How a list counts at one of its levels. */
interface LevelRules {
  readonly start: number;
  /** A paragraph at a level above this one makes it begin again; 0 means that none does. */
  readonly restartAbove: number;
  /** Whether the list has yet to begin anew here. */
  willRestart: boolean;
}

/**
 * Counts the paragraphs of lists in the order of a text.
 *
 * Lists with one definition are counted together, as if they were one. A list that has a start of its own for a level
 * begins there when it first comes to that level.
 */
export class ListCounters {
  /** The last number at each level of a definition; none where a level begins again. */
  readonly #numbers = new Map<AbstractNumbering | undefined, (number | undefined)[]>();
  readonly #rules = new Map<Numbering, readonly LevelRules[]>();

  /**
   * The counters of the next paragraph from the outermost level to its own, each 1 at the level's start. Returns
   * `known` itself when that says the same, so that equal paths stay one array; nothing for a level that lists don't
   * have.
   *
   * The caller says what the list's definition is: it knows, and finding out takes longer than counting.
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

import type { Cells } from "@zorvy/workbook";
import type { FormatRule } from "./ruleIndexOf.ts";

const known = new WeakMap<FormatRule, { readonly cells: Cells; readonly answer: unknown }>();

/** Returns a result that depends on all cells of a rule. Calls `find` again only after one of the cells has changed. */
export function cachePerRule<Answer>(rule: FormatRule, cells: Cells, find: () => Answer): Answer {
  const before = known.get(rule);
  const isSame = before && rule.ranges.every((range) => before.cells.slice(range).equals(cells.slice(range)));
  const answer = isSame ? (before.answer as Answer) : find();
  known.set(rule, { cells, answer });
  return answer;
}

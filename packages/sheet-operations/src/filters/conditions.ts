/*
 * Converts filter conditions between the form that users set, with one operator and its values,
 * and the one or two comparisons that a file stores. The `build` functions write and the `parse`
 * functions read; `buildComparison` and `parseNumberCondition` do the work for both numbers and
 * dates. Text conditions have no operators of their own in files, so `TEXT_FORMS` maps them to
 * wildcards around the text. The parsers return `undefined` for whatever has no equivalent here,
 * so callers need to handle that case.
 */
import type { NodeRecord, PartNode } from "@zorvy/workbook";

export type CustomFilterNode = PartNode<"s:CT_CustomFilter">;
export type CustomFiltersNode = PartNode<"s:CT_CustomFilters">;

/** The six comparisons have the same names as in files. */
export enum NumberFilterOperator {
  LessThan = "lessThan",
  LessThanOrEqual = "lessThanOrEqual",
  GreaterThan = "greaterThan",
  GreaterThanOrEqual = "greaterThanOrEqual",
  Equal = "equal",
  NotEqual = "notEqual",
  /**
   * An interval is written as two comparisons, joined by "and" here and by "or" for `NotBetween`.
   * Both ends belong to the interval.
   */
  Between = "between",
  NotBetween = "notBetween",
}

export enum DateFilterOperator {
  Between = "between",
  NotBetween = "notBetween",
  GreaterThan = "greaterThan",
  LessThan = "lessThan",
  Equal = "equal",
}

export enum TextFilterOperator {
  StartsWith = "startsWith",
  NotStartsWith = "notStartsWith",
  EndsWith = "endsWith",
  NotEndsWith = "notEndsWith",
  Contains = "contains",
  NotContains = "notContains",
  Equal = "equal",
  NotEqual = "notEqual",
}

interface Comparison<Operator> {
  readonly operator: Operator;
  readonly value1: number;
  /** The other end of the interval for `Between` and `NotBetween`, by default `value1`. */
  readonly value2?: number;
}

export type NumberCondition = Comparison<NumberFilterOperator>;
/** The values are serial numbers of days. */
export type DateCondition = Comparison<DateFilterOperator>;

export interface TextCondition {
  readonly operator: TextFilterOperator;
  readonly value: string;
}

/** The wildcards before and after the text, the operator for this match, and the one for its negation. */
const TEXT_FORMS = [
  ["*", "*", TextFilterOperator.Contains, TextFilterOperator.NotContains],
  ["", "*", TextFilterOperator.StartsWith, TextFilterOperator.NotStartsWith],
  ["*", "", TextFilterOperator.EndsWith, TextFilterOperator.NotEndsWith],
  ["", "", TextFilterOperator.Equal, TextFilterOperator.NotEqual],
] as const;

/** Converts typed text to a condition. An asterisk at one of its ends stands for any characters. */
export function toTextCondition(operator: TextFilterOperator, typed: string): TextCondition {
  const text = typed.trim();
  // Each operator occurs in exactly one form, and the four forms cover all combinations of
  // wildcards, so neither search here fails.
  const [before, behind, matches] = TEXT_FORMS.find((form) => form[2] === operator || form[3] === operator)!;
  // A single "*" is taken as the character itself, since there is no text next to it.
  const [starts, ends] = text.length > 1 ? [text.startsWith("*"), text.endsWith("*")] : [false, false];
  // Asterisks only add to the wildcards that the operator already has. `Equal` with "ap*" becomes
  // `StartsWith` "ap", `NotEqual` becomes `NotStartsWith`, and `StartsWith` with "*ap" becomes
  // `Contains`.
  const form = TEXT_FORMS.find((form) => !!form[0] === (starts || !!before) && !!form[1] === (ends || !!behind))!;
  const value = text.slice(starts ? 1 : 0, ends ? -1 : undefined).trim();
  return { operator: operator === matches ? form[2] : form[3], value };
}

export function buildNumberCustomFilters(condition: NumberCondition): NodeRecord<CustomFiltersNode> {
  // `groupBy` keeps the kind of condition, because "greater than 5" gives the same entry for a
  // number and for a date.
  return { ...buildComparison(condition), groupBy: "number" };
}

export function buildDateCustomFilters(condition: DateCondition): NodeRecord<CustomFiltersNode> {
  const { and, customFilter } = buildComparison(condition);
  // Only `NotBetween` has `and` unset, so only its two entries are swapped: 5 to 100 gives
  // "greater than 100", then "less than 5". `parseNumberCondition` looks entries up by operator
  // and accepts either order.
  return { and, customFilter: and ? customFilter : customFilter.toReversed(), groupBy: "date" };
}

export function buildTextCustomFilters({ operator, value }: TextCondition): NodeRecord<CustomFiltersNode> {
  const [before, behind, matches] = TEXT_FORMS.find((form) => form[2] === operator || form[3] === operator)!;
  // `StartsWith` "ap" is written as "ap*" without an operator, `NotContains` "ap" as "notEqual"
  // with "*ap*", and `Equal` "9" as "equal" with "9".
  const written = operator !== matches ? "notEqual" : before || behind ? undefined : "equal";
  return { and: true, groupBy: "text", customFilter: [{ operator: written, val: before + value + behind }] };
}

/** Returns `undefined` for two comparisons that aren't the ends of an interval. */
export function parseNumberCondition({ customFilter, and }: CustomFiltersNode): NumberCondition | undefined {
  // Two entries with the same operator leave one in the map. The other end is then missing, and
  // the result is `undefined`.
  const values = new Map(customFilter.map((entry) => [entry.operator ?? "equal", comparedNumberOf(entry)]));
  if (customFilter.length === 1) {
    const [[name, value1]] = [...values] as [[string, number]];
    const operator = Object.values(NumberFilterOperator).find((known) => known === name);
    return operator && !Number.isNaN(value1) ? { operator, value1 } : undefined;
  }
  const ends = and ? ["greaterThanOrEqual", "lessThanOrEqual"] : ["lessThan", "greaterThan"];
  const [value1 = Number.NaN, value2 = Number.NaN] = ends.map((end) => values.get(end));
  const operator = and ? NumberFilterOperator.Between : NumberFilterOperator.NotBetween;
  // A missing end or a comparison with text is `NaN`, which makes this test false, as does an
  // interval with its ends reversed. "Greater than 5 and less than 9" also fails, because
  // `Between` includes its ends.
  return value1 <= value2 ? { operator, value1, value2 } : undefined;
}

export function parseDateCondition(filters: CustomFiltersNode): DateCondition | undefined {
  const condition = parseNumberCondition(filters);
  // Dates have fewer operators than numbers, so "notEqual", for example, gives `undefined` here.
  const operator = Object.values(DateFilterOperator).find((known: string) => known === condition?.operator);
  return condition && operator && { ...condition, operator };
}

/** An entry without an operator means "equal". */
export function parseTextCondition({ operator = "equal", val = "" }: CustomFilterNode): TextCondition | undefined {
  if (operator !== "equal" && operator !== "notEqual") return undefined;
  // One "*" can't be both the start and the end wildcard, so shorter values are matched as empty
  // text and reach the last form, `Equal` or `NotEqual`.
  const text = val.length < 2 ? "" : val;
  // The order of the forms matters: "*ap*" would also fit `StartsWith`, with "*ap" as its text.
  // The last form fits anything, so one is always found.
  const [before, behind, matches, differs] = TEXT_FORMS.find(
    ([start, end]) => text.startsWith(start) && text.endsWith(end),
  )!;
  // Cutting both wildcards off "**" would leave no text, so it is read as containing "*".
  // Asterisks inside, as in "a*p", stay in the value.
  const value = val === "**" ? "*" : val.slice(before.length, val.length - behind.length);
  return { operator: operator === "equal" ? matches : differs, value };
}

/** Returns `NaN` if the entry compares with text. */
export function comparedNumberOf({ val }: CustomFilterNode): number {
  // `Number` turns blank text into 0, so a comparison with " " would pass for one with zero
  // without the check.
  return val?.trim() ? Number(val) : Number.NaN;
}

function buildComparison({ operator, value1, value2 = value1 }: Comparison<string>) {
  const entry = (operator: string, value: number) => ({ operator, val: `${value}` });
  // The ends may come in either order: 9 and 5 give "at least 5" and "at most 9". With `value2`
  // left out, both ends are `value1`.
  const [low, high] = [Math.min(value1, value2), Math.max(value1, value2)];
  if (operator === "between")
    return { and: true, customFilter: [entry("greaterThanOrEqual", low), entry("lessThanOrEqual", high)] };
  if (operator === "notBetween")
    return { and: false, customFilter: [entry("lessThan", low), entry("greaterThan", high)] };
  return { and: true, customFilter: [entry(operator, value1)] };
}

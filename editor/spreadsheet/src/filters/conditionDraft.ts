/*
 * Translates the condition of a filter column into the strings of a form and back. A key such as
 * `number.between` joins kind and operator with a dot, while keys such as `belowAverage` and
 * `lastMonth` have none. `conditionToDraft` fills the form, `conditionFieldsOf` tells which fields
 * a key needs, and `draftToCondition` parses those fields and stops at the first invalid one.
 * Dates are days since 1900 in the form, and `originOf` shifts them to the date system of the
 * workbook in both directions.
 */
import { formatDecimal, parseDecimal } from "@zorvy/design-system/core";
import { parseTypedNumber, START_OF_1904 } from "@zorvy/formulas";
import { getLocale } from "@zorvy/i18n";
import {
  DateFilterOperator,
  DYNAMIC_DATES,
  dynamicPeriod,
  type FilterColumnChoices,
  type FilterColumnModel,
  NumberFilterOperator,
  TextFilterOperator,
  toTextCondition,
} from "@zorvy/sheet-operations";
import { err, ok, type Result } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { type DateError, formatDateInput, parseDateInput } from "./dateText.ts";

/** The conditions of a column by type. They are also the keys of their messages. */
export const filterConditionKeys = {
  text: Object.values(TextFilterOperator).map((operator) => `text.${operator}` as const),
  number: [
    ...Object.values(NumberFilterOperator).map((operator) => `number.${operator}` as const),
    "aboveAverage",
    "belowAverage",
    "top.items",
    "top.percent",
    "bottom.items",
    "bottom.percent",
  ],
  date: Object.values(DateFilterOperator).map((operator) => `date.${operator}` as const),
  period: DYNAMIC_DATES,
} as const;

export type ConditionKey = (typeof filterConditionKeys)[keyof typeof filterConditionKeys][number];

/** A condition as entered by the user. */
export interface ConditionDraft {
  readonly key?: ConditionKey;
  readonly first: string;
  readonly second: string;
}

export type ConditionError = "text_error" | "number_error" | "top_bottom_filter_error" | DateError;

/** Returns the type and number of the fields that a condition has. */
export function conditionFieldsOf(key: ConditionKey | undefined): {
  kind: "text" | "number" | "date" | "none";
  isPair: boolean;
} {
  // A missing key gives two empty strings and so ends as "none", like the keys without a dot.
  const [kind = "", operator = ""] = key?.split(".") ?? [];
  if (kind === "top" || kind === "bottom") return { kind: "number", isPair: false };
  if (kind !== "text" && kind !== "number" && kind !== "date") return { kind: "none", isPair: false };
  // Matches any operator that ends in "between", in either case, so a negated one has two fields
  // as well.
  return { kind, isPair: /between$/i.test(operator) };
}

/**
 * Converts a condition to a draft. If there are equivalent conditions for numbers and dates, uses the one for the type
 * of most cells.
 */
export function conditionToDraft(
  { condition, dominantType }: FilterColumnChoices,
  model: SpreadsheetModel,
): ConditionDraft {
  const { textFilter, numberFilter, dateFilter, topBottomFilter, dynamicNumberFilter, dynamicDateFilter } = condition;
  const draft = (key: string, first = "", second = "") => ({ key: key as ConditionKey, first, second });
  if (textFilter) return draft(`text.${textFilter.operator}`, textFilter.value);
  // With both filters present, the date one wins only if most cells are dates. A date filter on
  // its own is used whatever the cells hold.
  if (dateFilter && (dominantType === "date" || !numberFilter)) {
    const { operator, value1, value2 } = dateFilter;
    const text = (value: number) => formatDateInput(value + originOf(model));
    return draft(`date.${operator}`, text(value1), value2 === undefined ? "" : text(value2));
  }
  if (numberFilter) {
    const { operator, value1, value2 } = numberFilter;
    return draft(`number.${operator}`, toNumberText(value1), value2 === undefined ? "" : toNumberText(value2));
  }
  if (topBottomFilter) {
    const { top, percent, val } = topBottomFilter;
    return draft(`${top ? "top" : "bottom"}.${percent ? "percent" : "items"}`, toNumberText(val));
  }
  const type = dynamicNumberFilter?.type ?? dynamicDateFilter?.type;
  // `draft` casts its key without a check, so the type is looked up first. An unknown one gives a
  // draft without a key, as if there were no condition.
  return type && [...filterConditionKeys.period, ...filterConditionKeys.number].some((key) => key === type)
    ? draft(type)
    : { first: "", second: "" };
}

/** Converts a draft to a condition, or returns the first invalid field. */
export function draftToCondition(
  { key, first, second }: ConditionDraft,
  model: SpreadsheetModel,
  now: Date,
): Result<Omit<FilterColumnModel, "column">, { readonly field: 0 | 1; readonly fault: ConditionError }> {
  if (!key) return ok({});
  // `never` fits the operator type of every filter below, so one variable serves all branches.
  // Nothing checks the operator at run time.
  const [kind, operator] = key.split(".") as [string, never];
  // Periods must be handled before the test for an operator: `lastMonth` has no dot either and
  // would otherwise become a `dynamicNumberFilter`.
  const period = DYNAMIC_DATES.find((type) => type === key);
  if (period) return ok({ dynamicDateFilter: { type: period, ...dynamicPeriod(model, period, now) } });
  if (!operator) return ok({ dynamicNumberFilter: { type: key } });
  if (kind === "text")
    return first.trim() ? ok({ textFilter: toTextCondition(operator, first) }) : err({ field: 0, fault: "text_error" });

  const values: number[] = [];
  // The index is the number of the field in the error. For `number.between` with "1" and "x", the
  // second pass returns field 1 with `number_error`. The second text is ignored if the condition
  // has one field.
  for (const [field, text] of (conditionFieldsOf(key).isPair ? [first, second] : [first]).entries()) {
    // Only top and bottom conditions get here with a kind other than "date" and "number", and
    // their number is a count.
    const read = kind === "date" ? readDate(text, model, now) : readNumber(text, now, kind !== "number");
    if (!read.ok) return err({ field: field as 0 | 1, fault: read.error });
    values.push(read.payload);
  }
  const [value1, value2] = values as [number, number?];
  if (kind === "date") return ok({ dateFilter: { operator, value1, value2 } });
  if (kind === "number") return ok({ numberFilter: { operator, value1, value2 } });
  return ok({ topBottomFilter: { top: kind === "top", percent: operator === "percent", val: value1 } });
}

/** Parses a number like a cell, but also accepts the decimal separator of another language. */
function readNumber(text: string, now: Date, isCount: boolean): Result<number, ConditionError> {
  const options = { locale: getLocale(), date1904: false, currentYear: now.getFullYear() };
  const typed = parseTypedNumber(text, options);
  // The cell parser goes first, so "1.234" in Turkish is 1234. Only if it finds no number does
  // `parseDecimal` try, which makes "1.5" in Russian 1.5.
  const number = typed?.kind === "number" ? typed.value : parseDecimal(text);
  // A count must be above zero, so "0" is refused here though it is a valid number for a
  // comparison.
  if (isCount) return number !== undefined && number > 0 ? ok(number) : err("top_bottom_filter_error");
  return number === undefined ? err("number_error") : ok(number);
}

function readDate(text: string, model: SpreadsheetModel, now: Date): Result<number, ConditionError> {
  const days = parseDateInput(text, now);
  return typeof days === "number" ? ok(days - originOf(model)) : err(days);
}

function toNumberText(value: number): string {
  return formatDecimal(value, 15);
}

/**
 * The offset between days since 1900 and the numbers in this workbook. It is subtracted when
 * reading the form and added when filling it, so both places must use the same value.
 */
function originOf({ workbook }: SpreadsheetModel): number {
  return workbook.workbookPr?.date1904 ? START_OF_1904 : 0;
}

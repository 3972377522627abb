import { shiftRuleFormula } from "@zorvy/formulas";
import { boundingRange, type CellPath, limitRangeToGrid, type Range } from "@zorvy/ranges";
import {
  type FormatRule,
  hexOfColor,
  parseTypedOperand,
  type RuleRecord,
  toRuleRecord,
  toTypedOperand,
} from "@zorvy/sheet-operations";
import { commandManager } from "../../editing/CommandManager.ts";
import { sheetContext } from "../../editing/PageSheetContext.ts";
import { scalePresets } from "./scalePresets.ts";
import { styleTemplates } from "./styleTemplates.ts";

/** A stop of a colour scale: a colour and the value at which it applies. */
export interface ScaleStop {
  /** The type in the file format, such as "min", "num" or "percentile". "none" omits the middle stop. */
  readonly type: string;
  readonly text: string;
  /** As a CSS colour. */
  readonly color: string;
}

/**
 * The fields of a conditional format, with values as typed by the user. Types and operators are those of the file
 * format.
 */
export interface RuleForm {
  readonly ranges: readonly Range[];
  readonly type: string;
  readonly operator: string;
  /** The operands of the comparison. The second one is the upper end of "between". */
  readonly values: readonly [string, string];
  readonly text: string;
  readonly period: string;
  readonly formula: string;
  readonly rank: number;
  /** Whether `rank` is a percentage. */
  readonly isPercentage: boolean;
  /** Whether the rule is for the lowest values, or those below the average. */
  readonly isLow: boolean;
  readonly stops: readonly [ScaleStop, ScaleStop, ScaleStop];
  readonly style: RuleStyle;
  readonly stopIfTrue: boolean;
}

export type RuleStyle = NonNullable<RuleRecord["dxf"]>;

/** The initial values for a new rule. */
export const newRuleForm: RuleForm = {
  ranges: [],
  type: "cellIs",
  operator: "greaterThan",
  values: ["", ""],
  text: "",
  period: "today",
  formula: "",
  rank: 10,
  isPercentage: false,
  isLow: false,
  stops: scalePresets[0]!,
  style: styleTemplates[0]!,
  stopIfTrue: false,
};

const place = () => ({ model: commandManager.model, host: sheetContext });

/** Returns the cell that the formulas of a rule are relative to. */
export function formulaOriginOf(ranges: readonly Range[]): readonly [row: number, col: number] {
  const [top, left] = limitRangeToGrid(boundingRange(ranges) ?? [0, 0, 0, 0]);
  return [top, left];
}

/** Converts a rule to form fields. Its formulas are adjusted to `ranges`. */
export function ruleToForm(sheet: number, rule: FormatRule, ranges = rule.ranges): RuleForm {
  const { model } = commandManager;
  const record = toRuleRecord(model, rule);
  const anchor = formulaOriginOf(ranges);
  const cell: CellPath = [sheet, ...anchor];
  const read: Reader = (formula = "", isShare = false) =>
    toTypedOperand(
      place(),
      shiftRuleFormula(formula, formulaOriginOf(rule.ranges), anchor),
      isShare ? undefined : cell,
    );
  const [first, second] = (record.formulaList ?? []).map(({ v_ }) => read(v_));
  const { type = "", colorScale } = record;
  return {
    ...newRuleForm,
    ranges,
    type,
    operator: type === "cellIs" ? (record.operator ?? newRuleForm.operator) : newRuleForm.operator,
    values: type === "cellIs" ? [first ?? "", second ?? ""] : newRuleForm.values,
    text: record.text ?? "",
    period: record.timePeriod ?? newRuleForm.period,
    formula: type === "expression" ? (first ?? "") : "",
    rank: record.rank ?? newRuleForm.rank,
    isPercentage: record.percent ?? false,
    isLow: type === "top10" ? (record.bottom ?? false) : record.aboveAverage === false,
    stops: (colorScale && stopsOf(colorScale, read)) ?? newRuleForm.stops,
    style: record.dxf ?? {},
    stopIfTrue: record.stopIfTrue ?? false,
  };
}

/**
 * Converts a formula to the text in a field. With `isPercentage`, the number isn't shown in the percentage format of
 * the cells.
 */
type Reader = (formula?: string, isShare?: boolean) => string;

function stopsOf(scale: NonNullable<RuleRecord["colorScale"]>, read: Reader): RuleForm["stops"] | undefined {
  const { conditionalFormattingValueObject: values = [], color: colors = [] } = scale;
  const stops = values.map(({ type = "num", val }, at) => ({
    type,
    text: /^(min|max)$/.test(type) ? "" : read(val, type.startsWith("percent")),
    color: `#${hexOfColor(commandManager.model, colors[at]) ?? "000000"}`,
  }));
  const [low, middle, high = middle] = stops;
  if (!low || !middle || !high) return undefined;
  return [low, stops.length > 2 ? middle : { type: "none", text: "50", color: high.color }, high];
}

/**
 * Converts a form to a rule, and keeps the properties of `old` that the form doesn't contain. Returns `undefined` if
 * the form is incomplete or invalid.
 */
export function formToRule(form: RuleForm, old?: RuleRecord): RuleRecord | undefined {
  const fields = criterionOf(form);
  if (!fields) return undefined;
  const { type, stopIfTrue } = form;
  const { dxf: _, ...kept } = old?.type === type ? old : { unsupported_: old?.unsupported_ };
  const common = { ...kept, type, stopIfTrue: stopIfTrue || undefined };
  return type === "colorScale" ? { ...common, ...fields } : { ...common, ...fields, dxf: form.style };
}

/**
 * Returns the rule with the ranges and the style of a form, and with its own condition, even if the form doesn't
 * support that.
 */
export function withFormStyle(rule: FormatRule, { ranges, style, stopIfTrue }: RuleForm): RuleRecord {
  const record = toRuleRecord(commandManager.model, rule);
  const formulaList = record.formulaList?.map(({ v_ = "" }) => ({
    v_: shiftRuleFormula(v_, formulaOriginOf(rule.ranges), formulaOriginOf(ranges)),
  }));
  return { ...record, formulaList, dxf: style, stopIfTrue: stopIfTrue || undefined };
}

function criterionOf(form: RuleForm): Omit<RuleRecord, "dxf"> | undefined {
  const { type, operator, text, period, rank, isPercentage, isLow } = form;
  switch (type) {
    case "cellIs":
      return withFormulas({ operator }, form.values.slice(0, hasTwoValues(form) ? 2 : 1));
    case "expression":
      return withFormulas({}, [formulaText(form)]);
    case "containsText":
    case "beginsWith":
    case "endsWith":
      return text ? { operator: type, text } : undefined;
    case "notContainsText":
      return text ? { operator: "notContains", text } : undefined;
    case "timePeriod":
      return { timePeriod: period };
    case "top10":
      return { rank, percent: isPercentage || undefined, bottom: isLow || undefined };
    case "aboveAverage":
      return { aboveAverage: isLow ? false : undefined };
    case "colorScale": {
      const stops = form.stops.filter((stop) => stop.type !== "none");
      const values = stops.map((stop) => ({ type: stop.type, val: hasUserValue(stop) ? read(stop.text) : undefined }));
      if (values.some(({ val }) => val === "")) return undefined;
      const color = stops.map((stop) => ({ rgb: `FF${stop.color.slice(1)}` }));
      return { colorScale: { conditionalFormattingValueObject: values, color } };
    }
    default:
      return {};
  }
}

export function hasTwoValues({ operator }: RuleForm): boolean {
  return /between/i.test(operator);
}

/** Whether the user enters a value for the stop. */
export function hasUserValue({ type }: ScaleStop): boolean {
  return !/^(min|max|none)$/.test(type);
}

/** Returns the formula with "=", which is optional in the field. */
export function formulaText({ formula }: RuleForm): string {
  return !formula || formula.startsWith("=") ? formula : `=${formula}`;
}

function withFormulas(fields: RuleRecord, texts: readonly string[]): RuleRecord | undefined {
  const formulas = texts.map(read);
  return formulas.every(Boolean) ? { ...fields, formulaList: formulas.map((v_) => ({ v_ })) } : undefined;
}

/** Returns an empty string for invalid or empty text. */
function read(text: string): string {
  return parseTypedOperand(place(), text) ?? "";
}

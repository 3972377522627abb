/*
 * Turns the colour scale, data bar and icon set rules of conditional formats into functions that
 * give the look of one cell. Creating a reader does the work that cells share: it gets the rule's
 * sorted numbers and prepares the thresholds, whose formulas go through the rule's evaluator. The
 * returned function then only looks up a cell's number and places it among those bounds. It keeps
 * the sheet data of the model it was given, so a reader belongs to that state.
 */
import { limitRangeToGrid } from "@zorvy/ranges";
import { clamp } from "@zorvy/utils";
import { CellKind, type PartNode, type SpreadsheetModel } from "@zorvy/workbook";
import type { FormatChange } from "../styles/cellFormat.ts";
import { hexOfColor } from "../styles/colors.ts";
import { breakpointValue, colorOfScale, colorScaleSegments } from "./breakpoints.ts";
import type { CellCondition, RuleReader } from "./CellCondition.ts";
import { iconOfValue } from "./iconFinder.ts";
import { type RuleEvaluator, ruleFormulaEvaluator } from "./ruleFormulas.ts";
import type { FormatRule } from "./ruleIndexOf.ts";
import { sortedNumbersInRule } from "./sortedNumbersInRule.ts";

const NEGATIVE_BAR = "#FF0000";

type Threshold = PartNode<"s:CT_Cfvo"> | PartNode<"x14:CT_Cfvo">;

/** Returns the number of a threshold, which can be a formula regardless of its type. */
function numberOf(threshold: Threshold, found: FormatRule, evaluate: RuleEvaluator, sheet: number): number {
  // One form of threshold keeps its text in `val`, the other in the formula `f`. If neither is
  // there, the text is "0".
  const text = ("val" in threshold ? threshold.val : "f" in threshold ? threshold.f?.v_ : undefined) ?? "0";
  // Relative references count from the top left cell of the first range, so a threshold has one
  // value for the whole rule.
  const [top, left] = limitRangeToGrid(found.ranges[0] ?? [0, 0, 0, 0]);
  // A result that doesn't convert to a number gives NaN, which becomes 0.
  return Number(ruleFormulaEvaluator(sheet, found, evaluate)(text, top, left)) || 0;
}

/** Returns a function that applies a colour scale to numbers. */
export function colorScaleReader(
  model: SpreadsheetModel,
  sheet: number,
  found: FormatRule,
  evaluate: RuleEvaluator,
): RuleReader {
  const { numbers, numberAt } = numbersFor(model, sheet, found);
  const scale = found.rule.colorScale!;
  const thresholds: readonly Threshold[] = "cfvo" in scale ? scale.cfvo : scale.conditionalFormattingValueObject;
  // Thresholds and colours are parallel lists, paired by their index.
  const breakpoints = thresholds.map((threshold, at) => {
    const color = hexOfColor(model, scale.color[at]);
    const value = numberOf(threshold, found, evaluate, sheet);
    return { type: threshold.type ?? "num", value, color: color && `#${color}` };
  });
  const segments = colorScaleSegments(breakpoints, numbers);
  // Cells of the same colour share one object, so callers mustn't change it.
  const fills = new Map<string, Partial<CellCondition>>();
  return (row, col) => {
    const value = numberAt(row, col);
    if (value === undefined || !segments.length) return undefined;
    const color = colorOfScale(segments, value);
    let fill = fills.get(color);
    if (!fill) {
      const patternFill = { patternType: "solid", bgColor: { rgb: color.slice(1) } };
      fills.set(color, (fill = { changes: [{ fill: { patternFill } } as FormatChange] }));
    }
    return fill;
  };
}

/** Returns a function that shows data bars for numbers. */
export function dataBarReader(
  model: SpreadsheetModel,
  sheet: number,
  found: FormatRule,
  evaluate: RuleEvaluator,
): RuleReader {
  const { numbers, numberAt } = numbersFor(model, sheet, found);
  const { dataBar } = found.rule;
  const extended = found.addition?.rule.dataBar ?? dataBar;
  // Set only for a bar that has a `fillColor` field. It supplies the negative colour and the axis
  // position, and changes the default lengths from 10 and 90 to 0 and 100 percent.
  const more = extended && "fillColor" in extended ? extended : undefined;
  const { showValue = true } = dataBar!;
  const [least, most] = (extended!.cfvo as readonly Threshold[]).map((threshold) =>
    breakpointValue(threshold.type, numberOf(threshold, found, evaluate, sheet), numbers),
  );
  const { minLength = more ? 0 : 10, maxLength = more ? 100 : 90 } = extended!;
  const own = "color" in dataBar! ? dataBar.color : undefined;
  const color = `#${hexOfColor(model, more?.fillColor ?? own) ?? "638EC6"}`;
  const negative = more?.negativeFillColor && hexOfColor(model, more.negativeFillColor);
  const [low, high] = [least ?? 0, most ?? 0];
  // Bars of negative numbers point to the left of an axis, unless the file disables the axis.
  const hasAxis = low < 0 && high > low && more?.axisPosition !== "none";
  // Bounds of -50 and 150 put the axis at 50 / 200 = 0.25. If both are negative, such as -100 and
  // -20, 100 / 80 is limited to 1.
  const axis = hasAxis ? Math.min(-low / (high - low), 1) : 0;
  return (row, col) => {
    const value = numberAt(row, col);
    if (value === undefined) return showValue ? undefined : { hidesValue: true };
    // Equal bounds would divide by zero, so the place is 1 then.
    const place = high > low ? clamp((value - low) / (high - low), 0, 1) : 1;
    const isNegative = value < 0 && axis > 0;
    // The lengths count only without an axis: place 0.2 with lengths 10 and 90 gives (10 + 0.2 *
    // 80) / 100 = 0.26. With bounds -50 and 150, the bar of -10 runs from 0.2 to the axis at 0.25,
    // and that of 50 from 0.25 to 0.5.
    const share = axis ? place : (minLength + place * (maxLength - minLength)) / 100;
    const [from, to] = isNegative ? [place, axis] : [axis, Math.max(share, axis)];
    const barColor = isNegative ? (negative ? `#${negative}` : NEGATIVE_BAR) : color;
    return { bar: { from, to, color: barColor }, hidesValue: !showValue };
  };
}

/** Returns a function that shows the icons of a set for numbers. */
export function iconReader(
  model: SpreadsheetModel,
  sheet: number,
  found: FormatRule,
  evaluate: RuleEvaluator,
): RuleReader {
  const { numbers, numberAt } = numbersFor(model, sheet, found);
  const iconSet = found.rule.iconSet!;
  const iconOf = iconOfValue(iconSet, numbers, (bound) => numberOf(bound, found, evaluate, sheet));
  const hidden = iconSet.showValue === false && { hidesValue: true };
  return (row, col) => {
    const value = numberAt(row, col);
    // Unlike in `dataBarReader`, a cell without a number keeps its content visible even if the
    // rule hides values.
    return value === undefined ? undefined : { icon: iconOf(value), ...hidden };
  };
}

function numbersFor({ worksheet }: SpreadsheetModel, sheet: number, found: FormatRule) {
  const { sheetData } = worksheet[sheet]!;
  const numberAt = (row: number, col: number) =>
    sheetData.kindAt(row, col) === CellKind.Number ? sheetData.numberAt(row, col) : undefined;
  return { numbers: sortedNumbersInRule(worksheet[sheet]!, found), numberAt };
}

/*
 * Writes the data labels over the drawn series. For each point that has a value and a label, the
 * hook sets the font, composes the text, and derives a position from the element's geometry, which
 * tells slices, bars and plain points apart. The position is the vertical centre of the whole
 * label, so its number of lines has to be known before.
 */
import { numberFormatterOf } from "@zorvy/formulas";
import { getLocale } from "@zorvy/i18n";
import { sum } from "@zorvy/utils";
import type { Chart, Plugin } from "chart.js";
import { isOutsideSlice, type PointLabel, valueLabelAt } from "../reading/readValueLabels.ts";
import type { ChartPluginData } from "./buildChartConfig.ts";
import { type Dataset, DIMMED_OPACITY, isDimmed } from "./buildDatasets.ts";
import { lineHeightOf, toFontString } from "./fontStrings.ts";

const GAP = 4;
/** Labels are centred above and below a pie if the horizontal part of their direction is smaller than this. */
const UPRIGHT = 0.2;
/** Distance of labels from the centre of a pie, relative to its radius. */
const IN_SLICE = 0.7;

/** Draws the data labels of a chart. */
export const valueLabelsPlugin: Plugin = {
  id: "valueLabels",
  afterDatasetsDraw(chart) {
    const { active } = chart.data as ChartPluginData;
    for (const [at, dataset] of (chart.data.datasets as Dataset[]).entries()) {
      const { valueLabels, idx, values } = dataset.series;
      if (!valueLabels) continue;
      const { ctx } = chart;
      ctx.save();
      ctx.textBaseline = "middle";
      for (const [point, element] of chart.getDatasetMeta(at).data.entries()) {
        const label = (values[point] ?? null) === null ? undefined : valueLabelAt(valueLabels, point);
        if (!label) continue;
        ctx.font = toFontString(label.font);
        ctx.fillStyle = label.font.color;
        // Set for each label, because the opacity of a dimmed one would otherwise carry over to
        // the next.
        ctx.globalAlpha = isDimmed(active, idx, point) ? DIMMED_OPACITY : 1;
        const lines = textOf(chart, dataset, label, point).split("\n");
        const lineHeight = lineHeightOf(label.font);
        const { x, y, align } = labelPositionOf(element as unknown as DrawnElement, label, lines.length * lineHeight);
        ctx.textAlign = align;
        for (const [line, text] of lines.entries()) {
          // Spreads the lines evenly around y: with a line height of 10, two lines are at -5 and
          // 5, and three at -10, 0 and 10.
          ctx.fillText(text, x, y + (line - (lines.length - 1) / 2) * lineHeight);
        }
      }
      ctx.restore();
    }
  },
};

/** The geometry of a point in the chart library. Its fields depend on the type of the chart. */
interface DrawnElement {
  readonly x: number;
  readonly y: number;
  readonly base?: number;
  readonly horizontal?: boolean;
  readonly startAngle?: number;
  readonly endAngle?: number;
  readonly innerRadius?: number;
  readonly outerRadius?: number;
}

function labelPositionOf(drawn: DrawnElement, labels: PointLabel, height: number) {
  const { position } = labels;
  const { x, y, base, horizontal, startAngle = 0, endAngle = 0, innerRadius = 0, outerRadius } = drawn;
  if (outerRadius !== undefined) {
    // Labels lie on the bisector of a slice. Angles grow clockwise because y points down, so a
    // slice from 0 to π has its label straight below the centre.
    const angle = (startAngle + endAngle) / 2;
    const [across, down] = [Math.cos(angle), Math.sin(angle)];
    // Labels of a ring stay within it even if they are to be outside, since another ring could
    // surround it.
    if (isOutsideSlice(labels) && !innerRadius) {
      const radius = outerRadius + GAP;
      const align = Math.abs(across) < UPRIGHT ? "center" : across > 0 ? "left" : "right";
      // Half the height is added only vertically. Below a pie of radius 100, a label 20 high is
      // centred at 100 + 4 + 10 = 114, which leaves a gap of 4.
      return { x: x + across * radius, y: y + down * (radius + height / 2), align } as const;
    }
    const radius = innerRadius ? (innerRadius + outerRadius) / 2 : outerRadius * IN_SLICE;
    return { x: x + across * radius, y: y + down * radius, align: "center" as const };
  }
  if (base === undefined) {
    const isBeside = position === "r" || position === undefined;
    if (isBeside) return { x: x + 2 * GAP, y, align: "left" as const };
    const away = position === "b" ? 1 : position === "ctr" ? 0 : -1;
    return { x, y: y + away * (height / 2 + 2 * GAP), align: "center" as const };
  }
  // The sign points from the base of a bar to its end. Upwards is negative: y = 50 with base 200
  // gives -1. A bar without length counts as positive, so its label goes right or up.
  const [end, sign] = horizontal ? [x, Math.sign(x - base) || 1] : [y, Math.sign(y - base) || -1];
  if (position === "ctr") {
    const middle = (end + base) / 2;
    return { x: horizontal ? middle : x, y: horizontal ? y : middle, align: "center" as const };
  }
  // `inEnd` turns back into the bar. For an end at y = 50 and a label 20 high, the centre is at 50
  // - 12 = 38 outside and at 62 inside.
  const away = sign * (position === "inEnd" ? -1 : 1);
  if (!horizontal) return { x, y: end + away * (height / 2 + GAP / 2), align: "center" as const };
  return { x: end + away * GAP, y, align: away > 0 ? ("left" as const) : ("right" as const) };
}

function textOf(chart: Chart, { series }: Dataset, labels: PointLabel, point: number): string {
  if (labels.text) return labels.text;
  const { date1904 } = (chart.data as ChartPluginData).options;
  const write = (value: number, code: string) =>
    numberFormatterOf(code, { locale: getLocale(), date1904 })(value).value;
  const value = series.values[point] ?? 0;
  const texts = labels.parts.map((part) => {
    switch (part) {
      case "series":
        return series.name;
      case "category":
        return `${chart.data.labels?.[point] ?? ""}`;
      case "value":
        return write(value, labels.formatCode ?? series.formatCode);
      case "share": {
        // Shares use absolute values, so 3 and -1 give 75% and 25%. If all values are 0, dividing
        // by 1 gives 0% instead of `NaN`.
        const total = sum(series.values.map((own) => Math.abs(own ?? 0)));
        // The label's format may be meant for the value itself, so it only applies to a share if
        // it contains a percent sign.
        const isOwn = labels.formatCode?.includes("%");
        return write(Math.abs(value) / (total || 1), isOwn ? labels.formatCode! : "0%");
      }
    }
  });
  return texts.join(labels.separator);
}

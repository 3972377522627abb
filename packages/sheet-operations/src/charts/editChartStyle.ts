import { SheetOp } from "@zorvy/instructions";
import { createFromObject, type ModelPath, type NodeRecord, type PartNode } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { buildNewSeries, type ChartKind } from "./buildPlotArea.ts";
import { buildChartLegend, buildChartTitle, createOutline, createSolidFill } from "./chartStyles.ts";
import { findSeries } from "./editSeries.ts";
import { chartPath, getChartInfo } from "./getChartInfo.ts";

type Shape = NodeRecord<PartNode<"a:CT_ShapeProperties">>;
type Line = NonNullable<Shape["ln"]>;

/** Sets the title of a chart, which keeps the format of the previous one. An empty text removes it. */
export function setChartTitle(context: InstructionContext, sheet: number, anchorIndex: number, text: string): void {
  const info = getChartInfo(context.model, sheet, anchorIndex);
  if (!info) return;
  const path = chartPath(sheet, anchorIndex);
  const { title, autoTitleDeleted } = info.chart;
  if (!text) context.update(path, "title", undefined);
  else if (!title) context.update(path, "title", createFromObject("c:CT_Title", buildChartTitle(context.model, text)));
  else {
    const rich = title.tx?.rich;
    const paragraph = rich?.p[0];
    const rPr = paragraph?.runs[0]?.rPr;
    const p = text.split("\n").map((line) => ({
      ...(paragraph?.pPr && { pPr: paragraph.pPr }),
      runs: [{ t_: "a_r" as const, ...(rPr && { rPr }), t: { v_: line } }],
    }));
    context.update([...path, "title"], "tx", createFromObject("c:CT_Tx", { rich: { ...rich, p } }));
  }
  if ((autoTitleDeleted?.val ?? false) !== !text) context.update(path, "autoTitleDeleted", { val: !text });
}

export function setChartLegend(
  context: InstructionContext,
  sheet: number,
  anchorIndex: number,
  { display }: { readonly display: boolean },
): void {
  const info = getChartInfo(context.model, sheet, anchorIndex);
  if (!info || !!info.chart.legend === display) return;
  const legend = display ? createFromObject("c:CT_Legend", buildChartLegend(context.model)) : undefined;
  context.update(chartPath(sheet, anchorIndex), "legend", legend);
}

/**
 * Sets the background colour of a chart, and makes its plot area transparent. Colours in this module are six
 * hexadecimal digits.
 */
export function setChartBackground(
  context: InstructionContext,
  sheet: number,
  anchorIndex: number,
  color: string,
): void {
  const info = getChartInfo(context.model, sheet, anchorIndex);
  if (!info) return;
  const path = chartPath(sheet, anchorIndex);
  const { plotArea, chartSpace } = info;
  if (!plotArea.spPr?.noFill) context.update([...path, "plotArea"], "spPr", fillFieldsWith(plotArea.spPr, undefined));
  fill(context, path.slice(0, -1), "spPr", chartSpace.spPr, color);
}

export function setChartBorder(context: InstructionContext, sheet: number, anchorIndex: number, color: string): void {
  const info = getChartInfo(context.model, sheet, anchorIndex);
  if (!info) return;
  const { spPr } = info.chartSpace;
  const chartSpace = chartPath(sheet, anchorIndex).slice(0, -1);
  const { ln } = spPr ?? {};
  if (ln?.solidFill) fill(context, [...chartSpace, "spPr"], "ln", ln, color);
  else {
    const line = { ...fillFieldsWith(ln, color), w: ln?.noFill ? 1 : (ln?.w ?? 1) };
    if (spPr) context.update([...chartSpace, "spPr"], "ln", line);
    else context.update(chartSpace, "spPr", { ln: line });
  }
}

/** Changes the colour of a series: its areas, or its line and its markers. */
export function setSeriesColor(
  context: InstructionContext,
  sheet: number,
  anchorIndex: number,
  { index, color }: { readonly index: number; readonly color: string },
): void {
  const found = findSeries(context, sheet, anchorIndex, index);
  if (!found) return;
  const { path, node, layer } = found;
  const plan = { values: [sheet, 0, 0, 0, 0] as const, fill: createSolidFill(color) };
  const fresh = buildNewSeries(context.model, layer.kind as ChartKind, plan, 0);
  const line = node.spPr?.ln;
  // The border of a column or bar has its own colour.
  const isOutline = layer.member === "barChart";
  const ln = isOutline || line?.noFill ? line : line ? fillFieldsWith(line, color) : fresh.spPr?.ln;
  context.update(path, "spPr", { ...fillFieldsWith(node.spPr, color), ...fresh.spPr, ln });
  const hasMarkers = fresh.marker && fresh.marker.symbol?.val !== "none" && node.marker?.symbol?.val !== "none";
  if (hasMarkers)
    context.update(path, "marker", { ...node.marker, spPr: { ...createSolidFill(color), ...createOutline(color) } });
}

/** Changes the colour of a point of a series, such as a slice of a pie. Without `color`, it isn't filled. */
export function setPointColor(
  context: InstructionContext,
  sheet: number,
  anchorIndex: number,
  { index, point, color }: { readonly index: number; readonly point: number; readonly color: string | undefined },
): void {
  const found = findSeries(context, sheet, anchorIndex, index);
  if (!found) return;
  const { dPt = [] } = found.node;
  const list = [...found.path, "dPt"];
  const at = dPt.findIndex(({ idx }) => idx?.val === point);
  const spPr = dPt[at]?.spPr;
  const style = { ...fillFieldsWith(spPr, color), ln: spPr?.ln ?? { noFill: {}, w: 0 } };
  if (at < 0) {
    const behind = dPt.findIndex(({ idx }) => (idx?.val ?? 0) > point);
    const place = behind < 0 ? dPt.length : behind;
    context.add({ t: SheetOp.InsertElement, path: [...list, place], content: { idx: { val: point }, spPr: style } });
  } else if (color && spPr?.solidFill) fill(context, [...list, at], "spPr", spPr, color);
  else context.update([...list, at], "spPr", style);
}

/** Fills a shape or a line. If it already has a solid fill, only the colour changes. */
function fill(
  context: InstructionContext,
  owner: ModelPath,
  name: "spPr" | "ln",
  shape: Shape | Line | undefined,
  color: string,
): void {
  if (shape?.solidFill) context.update([...owner, name], "solidFill", createSolidFill(color).solidFill);
  else context.update(owner, name, fillFieldsWith(shape, color));
}

/** Returns a shape or a line with another fill, or without fill if `color` is `undefined`. */
function fillFieldsWith<Node extends Shape | Line>(shape: Node | undefined, color: string | undefined) {
  const { noFill, solidFill, gradFill, pattFill, order_, ...rest } = (shape ?? {}) as Shape;
  return { ...rest, ...(color ? createSolidFill(color) : { noFill: {} }) };
}

import { absoluteReferenceText } from "@zorvy/formulas";
import { type RangePath, rangeOf } from "@zorvy/ranges";
import { groupBy } from "@zorvy/utils";
import type { ModelPath, NodeRecord } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { buildNewSeries, type ChartKind } from "./buildPlotArea.ts";
import { type ChartLayer, chartPath, getChartInfo, type SeriesNode } from "./getChartInfo.ts";
import { getChartSeriesRanges, seriesWithOwnCategories } from "./getChartSeriesRanges.ts";
import { seriesRangesOf } from "./seriesRangesOf.ts";

export interface SeriesChange {
  /** The cells of its values. */
  readonly path?: RangePath;
  /** The `idx` of the series. Without it, a new series is added, which requires `path`. */
  readonly index?: number;
  /** A name, or "=" and the cell that contains it. A series with an empty name is numbered. */
  readonly name?: string;
}

/** Changes a series of a chart, or adds one in the format of the others. Returns the `idx` of a new series. */
export function updateSeries(
  context: InstructionContext,
  sheet: number,
  anchorIndex: number,
  { path, index, name }: SeriesChange,
): number | undefined {
  const info = getChartInfo(context.model, sheet, anchorIndex);
  if (!info) return undefined;
  const added = path && index === undefined ? addSeries(context, sheet, anchorIndex, path) : undefined;
  const found = findSeries(context, sheet, anchorIndex, added ?? index);
  if (!found) return undefined;
  if (path && added === undefined) {
    const values = { numRef: { f: { v_: referenceTo(context, path) } } };
    context.update(found.path, found.layer.kind === "scatter" ? "yVal" : "val", values);
  }
  if (name !== undefined) context.update(found.path, "tx", name ? nameSource(name) : undefined);
  return added;
}

/** Adds the series of a range, with the names next to their values. */
export function addSeriesFromRange(
  context: InstructionContext,
  sheet: number,
  anchorIndex: number,
  path: RangePath,
): void {
  for (const { values, name } of seriesRangesOf(context.model, [path], false)) {
    updateSeries(context, sheet, anchorIndex, { path: values, name: name && `=${referenceTo(context, name)}` });
  }
}

/**
 * Sets or removes the categories of all series. In a scatter chart, series whose X values differ from those of the
 * first one keep them.
 */
export function setCategories(
  context: InstructionContext,
  sheet: number,
  anchorIndex: number,
  path: RangePath | undefined,
): void {
  const info = getChartInfo(context.model, sheet, anchorIndex);
  const entries = info ? getChartSeriesRanges(context.model, sheet, info) : [];
  const keeping = new Set(seriesWithOwnCategories(entries).map(({ node }) => node));
  const f = path && { v_: referenceTo(context, path) };
  for (const { path: place, layer, node } of seriesOf(context, sheet, anchorIndex)) {
    if (layer.kind !== "scatter") context.update(place, "cat", f && { strRef: { f } });
    else if (!keeping.has(node)) context.update(place, "xVal", f && { numRef: { f } });
  }
}

/** Deletes the series with the given `idx`. */
export function deleteSeries(context: InstructionContext, sheet: number, anchorIndex: number, index: number): void {
  const found = findSeries(context, sheet, anchorIndex, index);
  if (found) context.remove(found.path);
}

/**
 * Moves a series to the position of another one. The elements are written in this order, too, because some programs
 * ignore `order`.
 */
export function moveSeries(
  context: InstructionContext,
  sheet: number,
  anchorIndex: number,
  { prevId, newId }: { readonly prevId: number; readonly newId: number },
): void {
  const all = seriesOf(context, sheet, anchorIndex).sort((a, b) => orderOf(a) - orderOf(b));
  const [from, to] = [prevId, newId].map((id) => all.findIndex(({ node }) => node.idx?.val === id)) as [number, number];
  if (from < 0 || to < 0) return;
  all.splice(to, 0, ...all.splice(from, 1));
  const ordered = all.map((own, at) => ({ ...own, node: { ...own.node, order: { val: at } } }));
  for (const [layer, series] of groupBy(ordered, (own) => own.layer)) {
    const nodes = series.map(({ node }) => node as NodeRecord<SeriesNode>);
    context.update(seriesPath(sheet, anchorIndex, layer).slice(0, -1), "ser", nodes);
  }
}

export interface FoundSeries {
  readonly path: ModelPath;
  readonly layer: ChartLayer;
  readonly node: SeriesNode;
}

function seriesOf({ model }: InstructionContext, sheet: number, anchorIndex: number): FoundSeries[] {
  const { layers = [] } = getChartInfo(model, sheet, anchorIndex) ?? {};
  return layers.flatMap((layer) =>
    layer.series.map((node, at) => ({ path: [...seriesPath(sheet, anchorIndex, layer), at], layer, node })),
  );
}

const orderOf = ({ node }: FoundSeries) => node.order?.val ?? 0;

export function findSeries(context: InstructionContext, sheet: number, anchorIndex: number, index = -1) {
  return seriesOf(context, sheet, anchorIndex).find(({ node }) => node.idx?.val === index);
}

function seriesPath(sheet: number, anchorIndex: number, { member, index }: ChartLayer): ModelPath {
  return [...chartPath(sheet, anchorIndex), "plotArea", member, index, "ser"];
}

/** Adds a series to the last layer, with the same categories, markers and line width. */
function addSeries(context: InstructionContext, sheet: number, anchorIndex: number, path: RangePath): number {
  const others = seriesOf(context, sheet, anchorIndex);
  const { layer } = others.at(-1)!;
  const [sibling] = layer.series as [SeriesNode];
  const nextOf = (numbers: readonly number[]) => Math.max(-1, ...numbers) + 1;
  const idx = nextOf(others.map(({ node }) => node.idx?.val ?? 0));
  const order = nextOf(others.map(({ node }) => node.order?.val ?? 0));
  const made = buildNewSeries(context.model, layer.kind as ChartKind, { values: path }, order);
  const { ln } = made.spPr ?? {};
  const width = sibling.spPr?.ln?.w;
  const series: NodeRecord<SeriesNode> = {
    ...made,
    ...(ln && width && { spPr: { ...made.spPr, ln: { ...ln, w: width } } }),
    ...(sibling.marker && { marker: { ...made.marker, symbol: sibling.marker.symbol, size: sibling.marker.size } }),
    ...(sibling.cat && { cat: sibling.cat }),
    ...(sibling.xVal && { xVal: sibling.xVal }),
    idx: { val: idx },
    order: { val: order },
  };
  context.append(seriesPath(sheet, anchorIndex, layer), series);
  return idx;
}

function nameSource(name: string) {
  return name.startsWith("=") ? { strRef: { f: { v_: name.slice(1) } } } : { v: { v_: name } };
}

function referenceTo({ model }: InstructionContext, path: RangePath): string {
  return absoluteReferenceText(model.workbook.sheets.sheet[path[0]]!.name!, rangeOf(path));
}

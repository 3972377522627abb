import type { RangePath } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import type { PartNode, SpreadsheetModel } from "@zorvy/workbook";
import { rangesOfReference } from "../references/rangesOfReference.ts";
import type { ChartInfo, ChartLayer, SeriesNode } from "./getChartInfo.ts";

/** The cells of a series. If a reference has several ranges, only the first one is included. */
export interface SeriesEntry {
  readonly layer: ChartLayer;
  readonly node: SeriesNode;
  /** Identifies the series in its chart. */
  readonly idx: number;
  readonly order: number;
  readonly dataPath: RangePath;
  readonly namePath: RangePath | undefined;
  readonly catPath: RangePath | undefined;
  /** The name, if it isn't read from a cell. */
  readonly nameValue: string | undefined;
}

/** A reference of a series, with the cached values of its cells. Values without a reference are possible, too. */
export type SeriesSource = Pick<PartNode<"c:CT_NumRef"> & PartNode<"c:CT_StrRef">, "f" | "numCache" | "strCache">;

/** Returns the references of a series. Scatter charts have other fields for categories and values. */
export function seriesSourcesOf({ tx, cat, val, xVal, yVal }: SeriesNode) {
  const { numRef, numLit } = val ?? yVal ?? {};
  const labels = cat ?? xVal ?? {};
  const name: SeriesSource | undefined = tx?.strRef;
  const values: SeriesSource | undefined = numRef ?? (numLit && { numCache: numLit });
  const categories: SeriesSource | undefined =
    labels.numRef ??
    labels.strRef ??
    labels.multiLvlStrRef ??
    (labels.numLit && { numCache: labels.numLit }) ??
    (labels.strLit && { strCache: labels.strLit });
  return { name, values, categories };
}

/** Returns the series of a chart that read cells of this workbook, in their order. */
export function getChartSeriesRanges(model: SpreadsheetModel, sheet: number, { layers }: ChartInfo): SeriesEntry[] {
  const pathOf = (source: SeriesSource | undefined) => source?.f && rangesOfReference(model, source.f.v_, sheet)?.[0];
  const entries = layers.flatMap((layer) =>
    layer.series.flatMap((node): SeriesEntry[] => {
      const { name, values, categories } = seriesSourcesOf(node);
      const dataPath = pathOf(values);
      if (!dataPath) return [];
      const [idx, order] = [node.idx?.val ?? 0, node.order?.val ?? 0];
      const nameValue = node.tx?.v?.v_;
      return [{ layer, node, idx, order, dataPath, namePath: pathOf(name), catPath: pathOf(categories), nameValue }];
    }),
  );
  return entries.sort((a, b) => a.order - b.order);
}

/** Returns the series of a scatter chart whose X values differ from those of the first one. */
export function seriesWithOwnCategories(
  entries: readonly SeriesEntry[],
): (SeriesEntry & { readonly catPath: RangePath })[] {
  const shared = entries.find(({ catPath }) => catPath)?.catPath;
  return entries.flatMap((entry) => {
    const { catPath } = entry;
    return catPath && !isEqual(catPath, shared) ? [{ ...entry, catPath }] : [];
  });
}

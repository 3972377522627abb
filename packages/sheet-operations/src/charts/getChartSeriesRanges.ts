import type { RangePath } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import type { PartNode, SpreadsheetModel } from "@zorvy/workbook";
import { rangesOfReference } from "../references/rangesOfReference.ts";
import type { ChartInfo, ChartLayer, SeriesNode } from "./getChartInfo.ts";

/** Where a series of a chart finds its cells. One that names cells in several ranges has the first of them here. */
export interface SeriesEntry {
  readonly layer: ChartLayer;
  readonly node: SeriesNode;
  /** By this the series is known in its chart. */
  readonly idx: number;
  readonly order: number;
  readonly dataPath: RangePath;
  readonly namePath: RangePath | undefined;
  readonly catPath: RangePath | undefined;
  /** Its name, where that is no cell's. */
  readonly nameValue: string | undefined;
}

/** A reference of a series, with the last values of its cells. A series may have values without a reference too. */
export type SeriesSource = Pick<PartNode<"c:CT_NumRef"> & PartNode<"c:CT_StrRef">, "f" | "numCache" | "strCache">;

/** The references of a series. Scatter series have their categories and values under other names. */
export function sourcesOf({ tx, cat, val, xVal, yVal }: SeriesNode) {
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

/** The series of a chart that read cells of this workbook, in their order. */
export function getChartSeriesRanges(model: SpreadsheetModel, sheet: number, { layers }: ChartInfo): SeriesEntry[] {
  const pathOf = (source: SeriesSource | undefined) => source?.f && rangesOfReference(model, source.f.v_, sheet)?.[0];
  const entries = layers.flatMap((layer) =>
    layer.series.flatMap((node): SeriesEntry[] => {
      const { name, values, categories } = sourcesOf(node);
      const dataPath = pathOf(values);
      if (!dataPath) return [];
      const [idx, order] = [node.idx?.val ?? 0, node.order?.val ?? 0];
      const nameValue = node.tx?.v?.v_;
      return [{ layer, node, idx, order, dataPath, namePath: pathOf(name), catPath: pathOf(categories), nameValue }];
    }),
  );
  return entries.sort((a, b) => a.order - b.order);
}

/** The series of a scatter chart that read other X values than its first one. */
export function seriesWithOwnPlaces(
  entries: readonly SeriesEntry[],
): (SeriesEntry & { readonly catPath: RangePath })[] {
  const shared = entries.find(({ catPath }) => catPath)?.catPath;
  return entries.flatMap((entry) => {
    const { catPath } = entry;
    return catPath && !isEqual(catPath, shared) ? [{ ...entry, catPath }] : [];
  });
}

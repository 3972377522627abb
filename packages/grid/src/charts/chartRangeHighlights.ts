import { groupPathsBySheet, type RangePath } from "@zorvy/ranges";
import { getSelectedChartRanges, type SeriesEntry } from "@zorvy/sheet-operations";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { buildChartRenderOptions } from "./reading/buildChartRenderOptions.ts";
import { visibleCells } from "./reading/readSeriesValues.ts";
import type { ChartElement } from "./rendering/buildChartConfig.ts";

/** The chart that the user edits, with the ranges that are typed or dragged but not applied yet. */
export interface ChartEditing {
  readonly sheet: number;
  readonly anchorIndex: number;
  /** Replaces all other highlights. */
  readonly fullRange?: readonly RangePath[];
  readonly catRange?: RangePath;
  readonly seriesData?: EditedRange;
  readonly seriesName?: EditedRange;
  readonly hovered?: ChartElement;
}

export interface EditedRange {
  /** The `idx` of the series. */
  readonly idx: number;
  readonly path: RangePath;
}

/** A range to outline on the grid. */
export interface RangeHighlight {
  readonly path: RangePath;
  readonly type: "data" | "series-labels" | "cat-labels" | "edited-range" | "hovered-data-point";
  /** The colour of the series or the point. */
  readonly color?: string;
}

/** Returns the ranges of a sheet that a chart reads: the series in their colours, their names, and the categories. */
export function chartRangeHighlights(
  model: SpreadsheetModel,
  activeSheet: number,
  editing: ChartEditing,
): RangeHighlight[] {
  const { sheet, anchorIndex, fullRange } = editing;
  const options = buildChartRenderOptions(model, sheet, anchorIndex)?.options;
  const ranges = getSelectedChartRanges(model, sheet, anchorIndex);
  if (!options || !ranges) return [];
  const isHere = ({ path }: { path: RangePath }) => path[0] === activeSheet;
  if (fullRange) return fullRange.map((path) => ({ path, type: "edited-range" as const })).filter(isHere);

  const drawn = new Map(options.layers.flatMap(({ series }) => series.map((own) => [own.idx, own])));
  const isPie = options.layers[0]?.type === "pie";
  const { seriesData, seriesName, catRange, hovered } = editing;
  // A pie only shows its first series.
  const seriesBut = (edited: EditedRange | undefined) =>
    ranges.visibleSeries.filter(({ idx }, at) => !isPie || at === 0 || idx === edited?.idx);

  const highlightValues = ({ idx, dataPath }: SeriesEntry): RangeHighlight[] => {
    const { color, pointColors } = drawn.get(idx) ?? {};
    if (idx === seriesData?.idx) return [{ path: seriesData.path, type: "edited-range", color }];
    if (!pointColors) return [{ path: dataPath, type: "data", color }];
    return pathsOfCells(model, dataPath).map((path, at) => ({ path, type: "data", color: pointColors[at] ?? color }));
  };
  const highlightHovered = ({ idx, dataPath }: SeriesEntry): RangeHighlight[] => {
    const { color, pointColors } = drawn.get(idx) ?? {};
    if (!hovered || (hovered.series !== undefined && hovered.series !== idx)) return [];
    const path = hovered.point === undefined ? dataPath : pathsOfCells(model, dataPath)[hovered.point];
    return path ? [{ path, type: "hovered-data-point", color: pointColors?.[hovered.point ?? -1] ?? color }] : [];
  };
  const names = seriesBut(seriesName).flatMap(({ idx, namePath }) =>
    namePath && idx !== seriesName?.idx ? [namePath] : [],
  );
  const categories = catRange ?? ranges.catRange;
  const highlights: (RangeHighlight | undefined)[] = [
    ...seriesBut(seriesData).flatMap(highlightValues),
    ...seriesBut(undefined).flatMap(highlightHovered),
    seriesName && { path: seriesName.path, type: "edited-range" },
    ...groupPathsBySheet(names).map((path) => ({ path, type: "series-labels" as const })),
    categories && { path: categories, type: catRange ? "edited-range" : "cat-labels" },
  ];
  return highlights.filter((highlight) => !!highlight).filter(isHere);
}

/** Returns the cells of the points of a series, in their order. */
function pathsOfCells(model: SpreadsheetModel, path: RangePath): RangePath[] {
  return [...visibleCells(model, path, false)].flatMap(([cell]) => {
    if (!cell) return [];
    const [sheet, row, col] = cell;
    return [[sheet, row, col, row, col] as const];
  });
}

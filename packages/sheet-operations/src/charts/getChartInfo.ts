import type { ModelPath, PartNode, SpreadsheetModel } from "@zorvy/workbook";
import type { ChartKind } from "./buildPlotArea.ts";

/** The lists of a plot area that contain groups of series. */
const MEMBERS = [
  "barChart",
  "lineChart",
  "areaChart",
  "pieChart",
  "doughnutChart",
  "bubbleChart",
  "scatterChart",
  "radarChart",
] as const;

export type PlotAreaMember = (typeof MEMBERS)[number];

type Group = PartNode<"c:CT_PlotArea">[PlotAreaMember][number];

/** A series of any chart type, with fields that only some types have. */
export type SeriesNode = Partial<
  Omit<PartNode<"c:CT_BarSer"> & PartNode<"c:CT_LineSer">, "errBars"> &
    Pick<PartNode<"c:CT_ScatterSer">, "xVal" | "yVal"> & {
      /** Some types have separate error bars for each direction. */
      errBars: PartNode<"c:CT_ErrBars"> | readonly PartNode<"c:CT_ErrBars">[];
    }
>;

/** The series of a chart that are drawn in the same way. */
export interface ChartLayer {
  readonly kind: ChartKind | "bubble";
  readonly member: PlotAreaMember;
  /** The index in the list `member`. */
  readonly index: number;
  readonly group: Group;
  readonly series: readonly SeriesNode[];
}

/** A chart that can be drawn and edited. */
export interface ChartInfo {
  readonly chartSpace: PartNode<"c:CT_ChartSpace">;
  readonly chart: PartNode<"c:CT_Chart">;
  readonly plotArea: PartNode<"c:CT_PlotArea">;
  readonly layers: readonly ChartLayer[];
  /** The type of the first layer. */
  readonly kind: ChartKind;
}

/** Returns the path of an anchor's chart in the model. */
export function chartPath(sheet: number, anchorIndex: number): ModelPath {
  const anchor = ["worksheet", sheet, "drawing", "wsDr", "anchors", anchorIndex];
  return [...anchor, "graphicFrame", "graphic", "graphicData", "chartSpace", "chart"];
}

/** Returns the chart of an anchor, or `undefined` if there is none or its type isn't supported. */
export function getChartInfo(model: SpreadsheetModel, sheet: number, anchorIndex: number): ChartInfo | undefined {
  const anchor = model.worksheet[sheet]?.drawing.wsDr.anchors[anchorIndex];
  const chartSpace = anchor?.graphicFrame?.graphic?.graphicData?.chartSpace;
  const chart = chartSpace?.chart;
  const plotArea = chart?.plotArea;
  const layers = getChartKinds(plotArea);
  const kind = layers[0]?.kind;
  if (!chartSpace || !chart || !plotArea || !kind || kind === "bubble" || kind === "radar") return undefined;
  return { chartSpace, chart, plotArea, layers, kind };
}

/** Returns the layers of a plot area that have series. Columns and bars come first and decide about the chart type. */
export function getChartKinds(plotArea: PartNode<"c:CT_PlotArea"> | undefined): ChartLayer[] {
  if (!plotArea) return [];
  return MEMBERS.flatMap((member) =>
    plotArea[member].flatMap((group: Group, index) =>
      group.ser.length ? [{ kind: kindOf(member, group), member, index, group, series: group.ser }] : [],
    ),
  );
}

function kindOf(member: PlotAreaMember, group: Group): ChartLayer["kind"] {
  const grouping = "grouping" in group ? group.grouping?.val : undefined;
  const suffix = grouping === "stacked" ? "-stk" : grouping === "percentStacked" ? "-pst" : "";
  switch (member) {
    case "barChart":
      return `${"barDir" in group && group.barDir?.val === "bar" ? "bar" : "col"}${suffix}`;
    case "lineChart": {
      const series: readonly SeriesNode[] = group.ser;
      const hasMarkers = "marker" in group && group.marker && series.some(hasMarker);
      return `${hasMarkers ? "line-markers" : "line"}${suffix}`;
    }
    case "areaChart":
      return `area${suffix}`;
    default:
      return member.slice(0, -"Chart".length) as "pie" | "doughnut" | "bubble" | "scatter" | "radar";
  }
}

/** A series without marker settings has a default marker. */
function hasMarker({ marker }: SeriesNode): boolean {
  return marker?.symbol?.val !== "none";
}

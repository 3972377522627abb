import { type ChartLayer, findSeriesFill, paletteColor, type SeriesNode } from "@zorvy/sheet-operations";
import { unitRatios } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { getChartElementStyle, getFillColor, TRANSPARENT } from "./elementStyles.ts";

export interface MarkerStyle {
  readonly symbol: string;
  /** Its height, in pixels. */
  readonly size: number;
  readonly fill: string;
  readonly stroke: string;
  readonly strokeWidth: number;
}

/** The resolved colours, lines and markers of a series. */
export interface SeriesStyle {
  /** The colour of the series in the legend. */
  readonly color: string;
  readonly strokeColor: string;
  readonly strokeWidth: number;
  readonly isDashed: boolean;
  /** Each point has its own colour, and its own legend entry. */
  readonly colorsPoints: boolean;
  /** The colours of the points, if they can differ. */
  readonly pointColors?: readonly string[];
  readonly marker?: MarkerStyle;
  readonly isSmooth: boolean;
}

const LINE_WIDTH = 2;
const MARKER_POINTS = 5;
/** The default markers of series, in turn. */
const SYMBOLS = ["diamond", "square", "triangle", "x", "star", "circle", "plus", "dash"];

/** Reads the formatting of a series. Its default colour comes from the theme. */
export function readSeriesStyle(
  model: SpreadsheetModel,
  layer: ChartLayer,
  node: SeriesNode,
  pointCount: number,
): SeriesStyle {
  const { theme } = model;
  const { spPr, idx, dPt = [] } = node;
  const position = idx?.val ?? 0;
  const automatic = `#${paletteColor(model, position)}`;
  const { borderColor, borderWidth, borderStyle } = getChartElementStyle(spPr, theme);
  const color = getFillColor(findSeriesFill(layer.kind, node), theme) ?? automatic;
  const kind = layer.kind.split("-")[0];
  const isLine = kind === "line" || kind === "scatter";
  const isPie = kind === "pie" || kind === "doughnut";
  const { group } = layer;
  const isAlone = layer.series.length === 1 && !isLine && kind !== "area";
  const colorsPoints = isPie ? group.varyColors?.val !== false : isAlone && (group.varyColors?.val ?? false);

  const marker = readMarker(model, layer, node, color);
  // Some libraries don't name a scatter style, which means "marker", but describe lines without markers.
  const hasNoLine = "scatterStyle" in group && group.scatterStyle === "marker" && marker && !spPr?.ln;
  const points = new Map(dPt.map((point) => [point.idx?.val, getFillColor(point.spPr, theme)]));
  const own = getFillColor(spPr, theme);
  const pointColors = Array.from(
    { length: colorsPoints || dPt.length ? pointCount : 0 },
    (_, at) => points.get(at) ?? (colorsPoints && !own ? `#${paletteColor(model, at)}` : (marker?.fill ?? color)),
  );
  const strokeColor = hasNoLine ? TRANSPARENT : (borderColor ?? (isLine ? color : isPie ? "#FFFFFF" : TRANSPARENT));
  return {
    color,
    strokeColor,
    strokeWidth: strokeColor === TRANSPARENT ? 0 : (borderWidth ?? (isLine ? LINE_WIDTH : 1)),
    isDashed: borderStyle !== undefined && borderStyle !== "solid",
    colorsPoints,
    pointColors: pointColors.length ? pointColors : undefined,
    marker,
    isSmooth: (isLine && node.smooth?.val) ?? false,
  };
}

function readMarker(model: SpreadsheetModel, { kind, group }: ChartLayer, { marker, idx }: SeriesNode, color: string) {
  const canHave = kind === "scatter" || (kind.startsWith("line") && "marker" in group && group.marker);
  const symbol = marker?.symbol?.val ?? SYMBOLS[(idx?.val ?? 0) % SYMBOLS.length]!;
  if (!canHave || symbol === "none") return undefined;
  const {
    backgroundColor = color,
    borderColor = color,
    borderWidth = 1,
  } = getChartElementStyle(marker?.spPr, model.theme);
  const size = (marker?.size ?? MARKER_POINTS) * unitRatios.pixelsPerPoint;
  return { symbol, size, fill: backgroundColor, stroke: borderColor, strokeWidth: borderWidth };
}

import { absoluteReferenceText } from "@zorvy/formulas";
import { type RangePath, rangeOf } from "@zorvy/ranges";
import type { NodeRecord, PartNode, SpreadsheetModel } from "@zorvy/workbook";
import { createOutline, createSolidFill, createTextProperties, LABEL_FONT_SIZE, paletteColor } from "./chartStyles.ts";
import type { SeriesNode } from "./getChartInfo.ts";
import { type SeriesFill, toSolidFill } from "./seriesFill.ts";
import type { SeriesRanges } from "./seriesRangesOf.ts";

/** A way to draw series. "-stk" stacks their values, and "-pst" their shares. */
export type ChartKind =
  | `${"col" | "bar" | "line" | "line-markers" | "area"}${"" | "-stk" | "-pst"}`
  | "pie"
  | "doughnut"
  | "scatter"
  | "radar";

/** The ranges of a series, and what it keeps when the chart type changes. */
export interface SeriesPlan extends SeriesRanges {
  /** The colour of the series, if it isn't the automatic one. */
  readonly fill?: SeriesFill;
  /** The existing series whose name, categories and values are kept. */
  readonly before?: SeriesNode;
}

/** The series of a chart that are drawn in the same way. */
export interface LayerPlan {
  readonly kind: ChartKind;
  readonly series: readonly SeriesPlan[];
}

type PlotArea = NodeRecord<PartNode<"c:CT_PlotArea">>;

/** The ids only have to be unique within a chart. */
const [CATEGORY_AXIS, VALUE_AXIS] = [1, 2];
const AXIS_COLOR = "CCCCCC";
const AREA_OPACITY = 0.7;
/** The program that opens the file chooses the colours of further slices. */
const MAX_SLICES = 1000;
const [NO, YES] = [{ val: false }, { val: true }];

/** Builds a plot area. Series are numbered across all layers, which share their axes. */
export function buildPlotArea(model: SpreadsheetModel, layers: readonly LayerPlan[]): PlotArea {
  let start = 0;
  const groups = layers.map((layer) => {
    start += layer.series.length;
    return buildGroup(model, layer, start - layer.series.length);
  });
  // Layers are drawn in the order of the file.
  const order = groups.length > 1 && { order_: groups.flatMap(Object.keys) };
  return Object.assign(createDefaultAxes(model, layers[0]!.kind), ...groups, order);
}

/** Builds a series that is added to others, in the colour of its position. */
export function buildNewSeries(
  model: SpreadsheetModel,
  kind: ChartKind,
  series: SeriesPlan,
  position: number,
): NodeRecord<SeriesNode> {
  const [groups] = Object.values(buildGroup(model, { kind, series: [series] }, position));
  return (groups as readonly { ser: readonly NodeRecord<SeriesNode>[] }[])[0]!.ser[0]!;
}

function buildGroup(model: SpreadsheetModel, { kind, series }: LayerPlan, start: number): PlotArea {
  const [type] = kind.split("-");
  const stacking = kind.endsWith("-stk") ? "stacked" : kind.endsWith("-pst") ? "percentStacked" : undefined;
  const grouping = { val: stacking ?? "standard" };
  const onAxes = { varyColors: NO, axId: [{ val: CATEGORY_AXIS }, { val: VALUE_AXIS }] };
  const styled = <Style>(style: (fill: SeriesFill, own: SeriesPlan) => Style) =>
    series.map((own, at) => {
      const common = buildSeries(model, own, start + at);
      return { ...common, ...style(own.fill ?? createSolidFill(paletteColor(model, common.idx!.val!)), own) };
    });
  const lineOf = (fill: SeriesFill) => ({ ln: { w: 2, ...fill } });
  const marker = (fill: SeriesFill) => ({
    symbol: { val: "circle" },
    size: 5,
    spPr: { ...fill, ln: { w: 1, ...fill } },
  });
  const noMarker = { symbol: { val: "none" } };

  switch (type) {
    case "col":
    case "bar": {
      const ser = styled((fill) => ({ spPr: fill, invertIfNegative: NO }));
      const stacked = stacking ? { grouping, overlap: { val: 100 } } : { grouping: { val: "clustered" } };
      return { barChart: [{ ...onAxes, ...stacked, barDir: { val: type }, ser }] };
    }
    case "line": {
      const hasMarkers = kind.includes("-markers");
      const ser = styled((fill) => ({
        spPr: { ...fill, ...lineOf(fill) },
        marker: hasMarkers ? marker(fill) : noMarker,
        smooth: NO,
      }));
      return { lineChart: [{ ...onAxes, grouping, marker: hasMarkers, ser }] };
    }
    case "area": {
      const ser = styled((fill) => ({
        spPr: { ...toSolidFill(fill, AREA_OPACITY), ...lineOf(fill) },
      }));
      return { areaChart: [{ ...onAxes, grouping, ser }] };
    }
    case "radar": {
      const ser = styled((fill) => ({
        spPr: { ...fill, ...lineOf(fill) },
        marker: noMarker,
      }));
      return { radarChart: [{ ...onAxes, radarStyle: { val: "marker" }, ser }] };
    }
    case "scatter": {
      const points = styled((fill) => ({
        spPr: { ...fill, ln: { noFill: {} } },
        marker: marker(fill),
        smooth: NO,
      }));
      const ser = points.map(({ cat, val, ...rest }) => ({ ...rest, xVal: toNumberCategories(cat), yVal: val }));
      return { scatterChart: [{ ...onAxes, ser }] };
    }
    default: {
      const outline = createOutline("FFFFFF", 3);
      // Without a common colour, additional slices get the next colours.
      const ser = styled((_, { fill, values: [, top, left, bottom, right] }) => {
        const length = Math.min(Math.max(bottom - top, right - left) + 1, MAX_SLICES);
        return {
          spPr: { ...fill, ...outline },
          dPt: Array.from({ length }, (_, at) => ({
            idx: { val: at },
            spPr: { ...createSolidFill(paletteColor(model, at)), ...outline },
          })),
        };
      });
      return { [type === "pie" ? "pieChart" : "doughnutChart"]: [{ varyColors: YES, ser }] };
    }
  }
}

type Categories = NodeRecord<NonNullable<SeriesNode["cat"]>>;

/** Converts categories from text to numbers, because a scatter chart uses them as coordinates. */
function toNumberCategories(categories: Categories | undefined): Categories | undefined {
  return categories?.strRef ? { numRef: { f: categories.strRef.f } } : categories;
}

function toTextCategories(categories: Categories | undefined): Categories | undefined {
  return categories?.numRef ? { strRef: { f: categories.numRef.f } } : categories;
}

function buildSeries(
  { workbook }: SpreadsheetModel,
  { values, name, categories, before }: SeriesPlan,
  index: number,
): Pick<NodeRecord<SeriesNode>, "idx" | "order" | "tx" | "cat" | "val"> {
  if (before) {
    const { tx, cat = toTextCategories(before.xVal), val = before.yVal } = before;
    // The automatic colour depends on `idx`.
    return { idx: { val: before.idx?.val ?? index }, order: { val: index }, tx, cat, val };
  }
  const reading = (path: RangePath) => ({
    f: { v_: absoluteReferenceText(workbook.sheets.sheet[path[0]]!.name!, rangeOf(path)) },
  });
  return {
    idx: { val: index },
    order: { val: index },
    tx: name && { strRef: reading(name) },
    cat: categories && { strRef: reading(categories) },
    val: { numRef: reading(values) },
  };
}

/** Axes are explicitly marked as not deleted, because some programs hide an axis without this field. */
function createDefaultAxes(model: SpreadsheetModel, kind: ChartKind): PlotArea {
  if (kind === "pie" || kind === "doughnut") return {};
  const [along, across] = kind.startsWith("bar") ? ["l", "b"] : ["b", "l"];
  const axis = (id: number, other: number, side: string) => ({
    axId: { val: id },
    crossAx: { val: other },
    axPos: { val: side },
    scaling: {},
    delete: NO,
    majorTickMark: { val: "none" },
    minorTickMark: { val: "none" },
    spPr: createOutline(AXIS_COLOR),
    txPr: createTextProperties(model, LABEL_FONT_SIZE),
  });
  // Next to the axis, the names would overlap negative columns.
  const categories = { ...axis(CATEGORY_AXIS, VALUE_AXIS, along), tickLblPos: { val: "low" } };
  const numFmt = { formatCode: "General", sourceLinked: true };
  const values = {
    ...axis(VALUE_AXIS, CATEGORY_AXIS, across),
    majorGridlines: { spPr: createOutline(AXIS_COLOR) },
    numFmt: kind.endsWith("-pst") ? { formatCode: "0%", sourceLinked: false } : numFmt,
    crossBetween: { val: /^(area|scatter)/.test(kind) ? "midCat" : "between" },
  };
  return kind === "scatter"
    ? { valAx: [{ ...categories, numFmt, crossBetween: values.crossBetween }, values] }
    : { catAx: [categories], valAx: [values] };
}

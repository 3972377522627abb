/*
 * Turns the trend line and error bar nodes of a series into plain drawing data with all defaults
 * filled in. Trend lines only get their name, type and parameters here, and no curve is
 * calculated, while error bars get a length for each point. Both take their line style from one
 * helper and then drop entries whose line is transparent. Custom lengths come through a callback,
 * with which `readLayer` also records the ranges that were read.
 */
import { createMessages } from "@zorvy/i18n";
import type { SeriesNode } from "@zorvy/sheet-operations";
import type { ThemeNode } from "@zorvy/workbook";
import { getChartElementStyle, type ShapeProperties, TRANSPARENT } from "./elementStyles.ts";
import type { SeriesValue } from "./readSeriesValues.ts";

export interface ChartLineStyle {
  readonly color: string;
  readonly width: number;
  readonly isDashed: boolean;
}

/** A trend line of a series. */
export interface Trendline extends ChartLineStyle {
  /** The name in the legend. */
  readonly name: string;
  readonly type: "linear" | "poly" | "exp" | "log" | "power" | "movingAvg";
  /** The degree of a polynomial. */
  readonly order: number;
  /** The number of values in a moving average. */
  readonly period: number;
  /** How far the line extends after the last point, and before the first. */
  readonly forward: number;
  readonly backward: number;
}

/** The error bars of a series. */
export interface ErrorBars extends ChartLineStyle {
  /** Whether the bars are parallel to the category axis, and not to the value axis. */
  readonly isAlong: boolean;
  /**
   * Distances from the points, by the index of the value. The list is empty if the bars don't have
   * this side.
   */
  readonly plus: readonly number[];
  readonly minus: readonly number[];
  readonly hasCaps: boolean;
}

/**
 * The keys are the values of `Trendline["type"]`, because the type itself selects the message. A
 * new type needs an entry here.
 */
const { t } = createMessages({
  linear: {
    ru: "Линейный тренд ({series})",
    en: "Linear trend ({series})",
    tr: "Doğrusal eğilim ({series})",
    kk: "Сызықтық тренд ({series})",
  },
  poly: {
    ru: "Полиномиальный тренд ({series})",
    en: "Polynomial trend ({series})",
    tr: "Polinom eğilimi ({series})",
    kk: "Полиномдық тренд ({series})",
  },
  exp: {
    ru: "Экспоненциальный тренд ({series})",
    en: "Exponential trend ({series})",
    tr: "Üstel eğilim ({series})",
    kk: "Экспоненциалды тренд ({series})",
  },
  log: {
    ru: "Логарифмический тренд ({series})",
    en: "Logarithmic trend ({series})",
    tr: "Logaritmik eğilim ({series})",
    kk: "Логарифмдік тренд ({series})",
  },
  power: {
    ru: "Степенной тренд ({series})",
    en: "Power trend ({series})",
    tr: "Üs eğilimi ({series})",
    kk: "Дәрежелік тренд ({series})",
  },
  movingAvg: {
    ru: "Скользящее среднее ({series})",
    en: "Moving average ({series})",
    tr: "Hareketli ortalama ({series})",
    kk: "Жылжымалы орташа ({series})",
  },
});

const DEFAULT_LINE = { color: "#000000", width: 1 };

/**
 * Parameters get their defaults whatever the type is, so a linear trend also has the order 2 and
 * the period 2. An empty name in the file counts as missing and is replaced by the translated one.
 */
export function readTrendlines(
  { trendline = [] }: SeriesNode,
  theme: ThemeNode,
  seriesName: string,
): readonly Trendline[] {
  return trendline
    .map((node) => ({ node, type: (node.trendlineType?.val ?? "linear") as Trendline["type"] }))
    .map(({ node, type }) => ({
      ...readLineStyle(node.spPr, theme),
      name: node.name?.v_ || t.withFallback(type, { series: seriesName }),
      type,
      order: node.order?.val ?? 2,
      period: node.period?.val ?? 2,
      forward: node.forward?.val ?? 0,
      backward: node.backward?.val ?? 0,
    }))
    .filter(isVisible);
}

/** `readCustom` reads the cells that contain the length for each point. */
export function readErrorBars(
  { errBars = [] }: SeriesNode,
  theme: ThemeNode,
  values: readonly SeriesValue[],
  readCustom: (source: NonNullable<ErrorSource>) => readonly SeriesValue[],
): readonly ErrorBars[] {
  // Gaps must not count as zeros, which would shift the mean and the deviation.
  const known = values.filter((value) => value !== null);
  const mean = known.reduce((total, value) => total + value, 0) / known.length;
  // Dividing by one less than the number of known values gives the sample deviation. For 2, 4 and
  // 6, the mean is 4 and the squares add up to 8, so the deviation is √(8 / 2) = 2, and the
  // standard error is 2 / √3, about 1.15.
  const deviation = Math.sqrt(known.reduce((total, value) => total + (value - mean) ** 2, 0) / (known.length - 1));
  // A series holds either a single node or a list of them, and `flat` makes a list of both.
  return [errBars]
    .flat()
    .map((node) => {
      const type = node.errValType?.val ?? "fixedVal";
      const amount = node.val?.val ?? 1;
      const lengths = (source: ErrorSource): readonly number[] => {
        // Points without a custom length get 0, so the result stays aligned with `values`: for
        // three points, [3] gives 3, 3, 3, but [3, 4] gives 3, 4, 0.
        if (type === "cust") {
          const read = source ? readCustom(source) : [];
          // A single length applies to all points.
          return values.map((_, at) => (read.length === 1 ? read[0] : read[at]) ?? 0);
        }
        // Only a percentage depends on the point: 5 percent of -40 is 2, and a gap gets 0. The
        // other types repeat one length.
        return values.map((value) => {
          if (type === "percentage") return (Math.abs(value ?? 0) * amount) / 100;
          if (type === "stdErr") return deviation / Math.sqrt(known.length);
          return type === "stdDev" ? amount * deviation : amount;
        });
      };
      const sides = node.errBarType?.val ?? "both";
      return {
        ...readLineStyle(node.spPr, theme),
        isAlong: node.errDir?.val === "x",
        plus: sides === "minus" ? [] : lengths(node.plus),
        minus: sides === "plus" ? [] : lengths(node.minus),
        hasCaps: !node.noEndCap?.val,
      };
    })
    .filter(isVisible);
}

/**
 * The type of the custom lengths, taken from the single form of `errBars` after its list form is
 * excluded.
 */
type ErrorSource = Exclude<NonNullable<SeriesNode["errBars"]>, readonly unknown[]>["plus"];

const isVisible = ({ color }: ChartLineStyle) => color !== TRANSPARENT;

/**
 * A width of 0 also becomes the default width, whereas a transparent colour is kept, since
 * `isVisible` relies on it.
 */
function readLineStyle(shape: ShapeProperties | undefined, theme: ThemeNode): ChartLineStyle {
  const { borderColor, borderWidth, borderStyle = "solid" } = getChartElementStyle(shape, theme);
  return {
    color: borderColor ?? DEFAULT_LINE.color,
    width: borderWidth || DEFAULT_LINE.width,
    isDashed: borderStyle !== "solid",
  };
}

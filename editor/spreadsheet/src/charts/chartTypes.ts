/*
 * Describes the chart types on offer, each with an icon and a caption in the user's language.
 * `shown` looks up the caption in the message table of this module and joins it with the type, and
 * `chartTypes` arranges the results in groups. The order and the borders of the groups matter,
 * because the insertion menu is built from them with a separator between neighbours.
 */
import type { IconName } from "@zorvy/design-system/core";
import { createMessages } from "@zorvy/i18n";
import type { ChartType } from "@zorvy/sheet-operations";

/**
 * The captions differ mainly in how they treat several series. Stacked types add the values of a
 * category up, and normalized ones scale each stack to 100%: values 1 and 3 give a stack of 4 in
 * the first case, and shares of 25% and 75% in the second. Each caption needs all four languages,
 * and its key must match the one passed to `shown`.
 */
const { t } = createMessages({
  caption_col_grouped: {
    ru: "Гистограмма",
    en: "Column",
    tr: "Sütun",
    kk: "Гистограмма",
  },
  caption_col_stacked: {
    ru: "Гистограмма с накоплением",
    en: "Stacked column",
    tr: "Yığılmış sütun",
    kk: "Жинақталған гистограмма",
  },
  caption_col_stacked_normalized: {
    ru: "Нормированная гистограмма",
    en: "100% stacked column",
    tr: "%100 yığılmış sütun",
    kk: "100% жинақталған гистограмма",
  },
  caption_bar_grouped: {
    ru: "Линейчатая",
    en: "Bar",
    tr: "Çubuk",
    kk: "Жолақты",
  },
  caption_bar_stacked: {
    ru: "Линейчатая с накоплением",
    en: "Stacked bar",
    tr: "Yığılmış çubuk",
    kk: "Жинақталған жолақты",
  },
  caption_bar_stacked_normalized: {
    ru: "Нормированная линейчатая",
    en: "100% stacked bar",
    tr: "%100 yığılmış çubuk",
    kk: "100% жинақталған жолақты",
  },
  caption_line_standard: { ru: "График", en: "Line", tr: "Çizgi", kk: "Сызықтық" },
  caption_line_stacked: {
    ru: "График с накоплением",
    en: "Stacked line",
    tr: "Yığılmış çizgi",
    kk: "Жинақталған сызықтық",
  },
  caption_line_stacked_normalized: {
    ru: "Нормированный график",
    en: "100% stacked line",
    tr: "%100 yığılmış çizgi",
    kk: "100% жинақталған сызықтық",
  },
  caption_line_markers_standard: {
    ru: "График с маркерами",
    en: "Line with markers",
    tr: "İşaretçili çizgi",
    kk: "Маркерлі сызықтық",
  },
  caption_line_markers_stacked: {
    ru: "График с маркерами и накоплением",
    en: "Stacked line with markers",
    tr: "İşaretçili yığılmış çizgi",
    kk: "Маркерлі жинақталған сызықтық",
  },
  caption_line_markers_stacked_normalized: {
    ru: "Нормированный график с маркерами",
    en: "100% stacked line with markers",
    tr: "İşaretçili %100 yığılmış çizgi",
    kk: "Маркерлі 100% жинақталған сызықтық",
  },
  caption_area_standard: { ru: "С областями", en: "Area", tr: "Alan", kk: "Аймақты" },
  caption_area_stacked: {
    ru: "С областями и накоплением",
    en: "Stacked area",
    tr: "Yığılmış alan",
    kk: "Жинақталған аймақты",
  },
  caption_area_stacked_normalized: {
    ru: "Нормированная с областями",
    en: "100% stacked area",
    tr: "%100 yığılmış alan",
    kk: "100% жинақталған аймақты",
  },
  caption_round: { ru: "Круговая", en: "Pie", tr: "Pasta", kk: "Дөңгелек" },
  caption_doughnut: { ru: "Кольцевая", en: "Doughnut", tr: "Halka", kk: "Сақина" },
  caption_scatter_standard: { ru: "Точечная", en: "Scatter", tr: "Dağılım", kk: "Нүктелі" },
  caption_col_line_grouped: {
    ru: "Гистограмма с графиком",
    en: "Column and line",
    tr: "Sütun ve çizgi",
    kk: "Гистограмма мен сызық",
  },
});

/**
 * A choice in the insertion menu. Only `type` affects the chart that is created, the other fields
 * are for display.
 */
interface ShownType {
  /**
   * Handed on unchanged to `insertChart` when the user picks this entry.
   */
  readonly type: ChartType;
  /**
   * The translated text itself, not the key of a message.
   */
  readonly label: string;
  /**
   * Doesn't identify the type: all six line charts share one icon, so the label has to tell them
   * apart.
   */
  readonly icon: IconName;
}

/**
 * The type of `caption` is taken from `t`, so this accepts the same keys as `t` does. The label is
 * looked up right here, while the module loads, and is kept as plain text from then on.
 */
const shown = (type: ChartType, icon: IconName, caption: Parameters<typeof t>[0]): ShownType => ({
  type,
  icon,
  label: t(caption),
});

/**
 * The chart types that the user can choose, grouped by similarity. Radar charts are left out, because they can't be
 * drawn yet.
 */
export const chartTypes: readonly (readonly ShownType[])[] = [
  [
    shown("col", "chart", "caption_col_grouped"),
    shown("col-stk", "chartColumnStacked", "caption_col_stacked"),
    shown("col-pst", "chartColumnStacked", "caption_col_stacked_normalized"),
    shown("col-line", "chartCombined", "caption_col_line_grouped"),
  ],
  [
    shown("bar", "chartBar", "caption_bar_grouped"),
    shown("bar-stk", "chartBarStacked", "caption_bar_stacked"),
    shown("bar-pst", "chartBarStacked", "caption_bar_stacked_normalized"),
  ],
  [
    shown("line", "chartLine", "caption_line_standard"),
    shown("line-stk", "chartLine", "caption_line_stacked"),
    shown("line-pst", "chartLine", "caption_line_stacked_normalized"),
    shown("line-markers", "chartLine", "caption_line_markers_standard"),
    shown("line-markers-stk", "chartLine", "caption_line_markers_stacked"),
    shown("line-markers-pst", "chartLine", "caption_line_markers_stacked_normalized"),
  ],
  [
    shown("area", "chartArea", "caption_area_standard"),
    shown("area-stk", "chartArea", "caption_area_stacked"),
    shown("area-pst", "chartArea", "caption_area_stacked_normalized"),
  ],
  [shown("pie", "chartPie", "caption_round"), shown("doughnut", "chartDoughnut", "caption_doughnut")],
  [shown("scatter", "chartScatter", "caption_scatter_standard")],
];

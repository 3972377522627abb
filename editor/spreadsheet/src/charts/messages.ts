/*
 * Creates the `t` that looks up chart texts by key.
 */
import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  insert_chart: { ru: "Диаграмма", en: "Chart", tr: "Grafik", kk: "Диаграмма" },
});

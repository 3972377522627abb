/*
 * Translates the names of the two kinds of drawing into four languages.
 */
import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  chart: { ru: "Диаграмма", en: "Chart", tr: "Grafik", kk: "Диаграмма" },
  picture: { ru: "Изображение", en: "Picture", tr: "Resim", kk: "Сурет" },
});

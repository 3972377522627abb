/*
 * Holds the labels for scrolling and for showing hidden rows or columns in Russian, English,
 * Turkish and Kazakh, and exports the t function that is bound to them.
 */
import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  scroll_x: { ru: "Прокрутка столбцов", en: "Scroll columns", tr: "Sütunları kaydır", kk: "Бағандарды айналдыру" },
  scroll_y: { ru: "Прокрутка строк", en: "Scroll rows", tr: "Satırları kaydır", kk: "Жолдарды айналдыру" },
  show_rows: {
    ru: "Показать скрытые строки",
    en: "Show hidden rows",
    tr: "Gizli satırları göster",
    kk: "Жасырын жолдарды көрсету",
  },
  show_columns: {
    ru: "Показать скрытые столбцы",
    en: "Show hidden columns",
    tr: "Gizli sütunları göster",
    kk: "Жасырын бағандарды көрсету",
  },
});

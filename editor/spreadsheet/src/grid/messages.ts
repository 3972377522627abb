/*
 * Holds the names of the two scroll directions in four languages, read through `t`.
 */
import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  scroll_x: { ru: "Прокрутка столбцов", en: "Scroll columns", tr: "Sütunları kaydır", kk: "Бағандарды айналдыру" },
  scroll_y: { ru: "Прокрутка строк", en: "Scroll rows", tr: "Satırları kaydır", kk: "Жолдарды айналдыру" },
});

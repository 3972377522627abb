/*
 * Supplies the labels for filling down and to the right in four languages.
 */
import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  fill_down: { ru: "Заполнить вниз", en: "Fill down", tr: "Aşağı doldur", kk: "Төмен толтыру" },
  fill_right: { ru: "Заполнить вправо", en: "Fill right", tr: "Sağa doldur", kk: "Оңға толтыру" },
});

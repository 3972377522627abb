/*
 * Supplies the name of conditional formatting in four languages through `t`.
 */
import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  conditional_formats: {
    ru: "Условное форматирование",
    en: "Conditional formatting",
    tr: "Koşullu biçimlendirme",
    kk: "Шартты пішімдеу",
  },
});

/*
 * Holds the texts of the rulers in Russian, English, Turkish and Kazakh, looked up by key with
 * `t`.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * The caller formats the number for `length`; the unit belongs to the text.
 */
export const { t } = createMessages({
  rulers: { ru: "Линейки", en: "Rulers", tr: "Cetveller", kk: "Сызғыштар" },
  length: { ru: "{length} см", en: "{length} cm", tr: "{length} cm", kk: "{length} см" },
  first_line: {
    ru: "Отступ первой строки",
    en: "First line indent",
    tr: "İlk satır girintisi",
    kk: "Бірінші жол шегінісі",
  },
  start: { ru: "Отступ слева", en: "Left indent", tr: "Sol girinti", kk: "Сол жақ шегініс" },
  end: { ru: "Отступ справа", en: "Right indent", tr: "Sağ girinti", kk: "Оң жақ шегініс" },
  tab_stop: { ru: "Позиция табуляции", en: "Tab stop", tr: "Sekme durağı", kk: "Табуляция орны" },
});

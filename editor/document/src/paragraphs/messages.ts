/*
 * Holds the label texts of paragraph controls in Russian, English, Turkish and Kazakh, and exports
 * the `t` that looks them up by key.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * The keys `start`, `center`, `end` and `both` equal the values of `TextAlign`, so an alignment
 * can be used directly as a key. Renaming one on either side breaks that match.
 */
export const { t } = createMessages({
  alignment: { ru: "Выравнивание", en: "Alignment", tr: "Hizalama", kk: "Туралау" },
  start: { ru: "По левому краю", en: "Align left", tr: "Sola hizala", kk: "Сол жақ шеті бойынша" },
  center: { ru: "По центру", en: "Centre", tr: "Ortala", kk: "Ортасы бойынша" },
  end: { ru: "По правому краю", en: "Align right", tr: "Sağa hizala", kk: "Оң жақ шеті бойынша" },
  both: { ru: "По ширине", en: "Justify", tr: "İki yana yasla", kk: "Ені бойынша" },
  line_spacing: { ru: "Междустрочный интервал", en: "Line spacing", tr: "Satır aralığı", kk: "Жоларалық қашықтық" },
  increase_indent: { ru: "Увеличить отступ", en: "Increase indent", tr: "Girintiyi artır", kk: "Шегіністі ұлғайту" },
  decrease_indent: { ru: "Уменьшить отступ", en: "Decrease indent", tr: "Girintiyi azalt", kk: "Шегіністі азайту" },
  open_dialog: { ru: "Абзац…", en: "Paragraph…", tr: "Paragraf…", kk: "Абзац…" },
  marks: {
    ru: "Непечатаемые знаки",
    en: "Formatting marks",
    tr: "Yazdırılmayan karakterler",
    kk: "Басылмайтын таңбалар",
  },
});

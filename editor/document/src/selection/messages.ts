/*
 * Supplies the selection code's wording in Russian, English, Turkish and Kazakh: a select-all
 * label and notices about text that can't be edited yet.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * `kept` says only "this text", so it needs a message such as `notes` or `text_box` beside it to
 * name what is meant.
 */
export const { t } = createMessages({
  select_all: { ru: "Выделить всё", en: "Select all", tr: "Tümünü seç", kk: "Барлығын таңдау" },
  notes: {
    ru: "Сноски пока нельзя редактировать",
    en: "Footnotes and endnotes can’t be edited yet",
    tr: "Dipnotlar ve son notlar henüz düzenlenemiyor",
    kk: "Түсіндірмелерді әзірге өңдеу мүмкін емес",
  },
  text_box: {
    ru: "Текст надписи пока нельзя редактировать",
    en: "The text in a text box can’t be edited yet",
    tr: "Metin kutusundaki metin henüz düzenlenemiyor",
    kk: "Жазу өрісіндегі мәтінді әзірге өңдеу мүмкін емес",
  },
  kept: {
    ru: "В файле этот текст сохранится без изменений.",
    en: "The file keeps this text as it is.",
    tr: "Bu metin dosyada olduğu gibi kalır.",
    kk: "Бұл мәтін файлда өзгеріссіз сақталады.",
  },
});

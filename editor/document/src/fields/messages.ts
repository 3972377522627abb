/*
 * Holds the texts of the field commands and their warnings in four languages, and exports the
 * function `t` that looks them up by key.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * `updateFields.ts` passes its failure codes directly to `t`, so "only_page_numbers",
 * "bookmark_not_found" and "not_evaluated" must stay the same in both places. The last one also
 * appears when the selection touches only locked or unsupported fields.
 */
export const { t } = createMessages({
  update_field: { ru: "Обновить поле", en: "Update field", tr: "Alanı güncelle", kk: "Өрісті жаңарту" },
  update_contents: {
    ru: "Обновить оглавление",
    en: "Update table of contents",
    tr: "İçindekileri güncelle",
    kk: "Мазмұнды жаңарту",
  },
  only_page_numbers: {
    ru: "Обновлены только номера страниц: собрать это оглавление заново нельзя.",
    en: "Only the page numbers were updated: this table of contents can’t be rebuilt.",
    tr: "Yalnızca sayfa numaraları güncellendi: bu içindekiler tablosu yeniden oluşturulamıyor.",
    kk: "Тек бет нөмірлері жаңартылды: бұл мазмұнды қайта құру мүмкін емес.",
  },
  bookmark_not_found: {
    ru: "Поле не обновлено: места, на которое оно ссылается, больше нет в документе.",
    en: "A field wasn’t updated: the place that it refers to is no longer in the document.",
    tr: "Alan güncellenmedi: başvurduğu yer artık belgede yok.",
    kk: "Өріс жаңартылмады: ол сілтейтін орын құжатта енді жоқ.",
  },
  not_evaluated: {
    ru: "Поле не удалось вычислить. В нём осталось прежнее значение.",
    en: "A field couldn’t be updated. It keeps its last value.",
    tr: "Alan hesaplanamadı. Önceki değeri korundu.",
    kk: "Өрісті есептеу мүмкін болмады. Онда бұрынғы мән қалды.",
  },
});

/*
 * Supplies the labels for editing cells in Russian, English, Turkish and Kazakh, which callers get
 * from `t` by key.
 */
import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  cell_text: { ru: "Содержимое ячейки", en: "Cell contents", tr: "Hücre içeriği", kk: "Ұяшық мазмұны" },
  name_box: { ru: "Имя или адрес", en: "Name or address", tr: "Ad veya adres", kk: "Атау немесе мекенжай" },
  edit_cell: { ru: "Изменить ячейку", en: "Edit cell", tr: "Hücreyi düzenle", kk: "Ұяшықты өзгерту" },
  suggestions: { ru: "Подсказки", en: "Suggestions", tr: "Öneriler", kk: "Ұсыныстар" },
});

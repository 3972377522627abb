/*
 * Creates t, which returns the text for a message key in Russian, English, Turkish or Kazakh. Most
 * labels are fetched while the modules of the commands load and stay as they are from then on. The
 * labels for inserting and deleting whole rows and columns are functions instead, and are fetched
 * whenever they are read.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * In the texts for whole rows and columns, the direction says where the new lines appear. In those
 * for cells, it says where the existing cells move, so it must agree with the ShiftAxis of the
 * command: down and up with Y, right and left with X.
 */
export const { t } = createMessages({
  clear: { ru: "Очистить", en: "Clear", tr: "Temizle", kk: "Тазалау" },
  clear_contents: { ru: "Содержимое", en: "Contents", tr: "İçerik", kk: "Мазмұны" },
  clear_formats: { ru: "Форматы", en: "Formats", tr: "Biçimler", kk: "Пішімдер" },
  clear_all: { ru: "Всё", en: "Everything", tr: "Tümü", kk: "Барлығы" },
  rows_above: { ru: "Вставить строки выше", en: "Insert rows above", tr: "Üste satır ekle", kk: "Жоғарыға жол қосу" },
  rows_below: { ru: "Вставить строки ниже", en: "Insert rows below", tr: "Alta satır ekle", kk: "Төменге жол қосу" },
  columns_left: {
    ru: "Вставить столбцы слева",
    en: "Insert columns on the left",
    tr: "Sola sütun ekle",
    kk: "Сол жаққа баған қосу",
  },
  columns_right: {
    ru: "Вставить столбцы справа",
    en: "Insert columns on the right",
    tr: "Sağa sütun ekle",
    kk: "Оң жаққа баған қосу",
  },
  delete_rows: { ru: "Удалить строки", en: "Delete rows", tr: "Satırları sil", kk: "Жолдарды жою" },
  delete_columns: { ru: "Удалить столбцы", en: "Delete columns", tr: "Sütunları sil", kk: "Бағандарды жою" },
  insert_cells_down: {
    ru: "Вставить ячейки со сдвигом вниз",
    en: "Insert cells and shift down",
    tr: "Hücre ekle ve aşağı kaydır",
    kk: "Ұяшық қосып, төмен жылжыту",
  },
  insert_cells_right: {
    ru: "Вставить ячейки со сдвигом вправо",
    en: "Insert cells and shift right",
    tr: "Hücre ekle ve sağa kaydır",
    kk: "Ұяшық қосып, оңға жылжыту",
  },
  delete_cells_up: {
    ru: "Удалить ячейки со сдвигом вверх",
    en: "Delete cells and shift up",
    tr: "Hücreleri sil ve yukarı kaydır",
    kk: "Ұяшықтарды жойып, жоғары жылжыту",
  },
  delete_cells_left: {
    ru: "Удалить ячейки со сдвигом влево",
    en: "Delete cells and shift left",
    tr: "Hücreleri sil ve sola kaydır",
    kk: "Ұяшықтарды жойып, солға жылжыту",
  },
});

/*
 * Supplies the labels of the commands that freeze, hide and show rows and columns, in Russian,
 * English, Turkish and Kazakh. The result is a single function, `t`, which takes a key and, for
 * messages with placeholders, the values to insert. Keys and placeholder names must match what the
 * callers of `t` pass.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * The `hide_` and `show_` keys end in `rows` or `columns` because callers build them from the
 * direction, so renaming one breaks that lookup. `=1` matches the exact number, whatever plural
 * forms the language has: `freeze_to_column` with count 1 gives "Column A" and ignores `column`,
 * while count 3 with column "C" gives "Columns A–C".
 */
export const { t } = createMessages({
  freeze: { ru: "Закрепить", en: "Freeze", tr: "Dondur", kk: "Бекіту" },
  freeze_cell: {
    ru: "Всё выше и левее ячейки",
    en: "Up to the active cell",
    tr: "Hücrenin üstünü ve solunu",
    kk: "Ұяшықтан жоғары және сол жақты",
  },
  freeze_to_row: {
    ru: "{row, plural, =1 {Строку 1} other {Строки 1–{row}}}",
    en: "{row, plural, =1 {Row 1} other {Rows 1–{row}}}",
    tr: "{row, plural, =1 {1. satırı} other {1–{row}. satırları}}",
    kk: "{row, plural, =1 {1-жолды} other {1–{row}-жолдарды}}",
  },
  freeze_to_column: {
    ru: "{count, plural, =1 {Столбец A} other {Столбцы A–{column}}}",
    en: "{count, plural, =1 {Column A} other {Columns A–{column}}}",
    tr: "{count, plural, =1 {A sütununu} other {A–{column} sütunlarını}}",
    kk: "{count, plural, =1 {A бағанын} other {A–{column} бағандарын}}",
  },
  freeze_row: { ru: "Первую строку", en: "First row", tr: "İlk satırı", kk: "Бірінші жолды" },
  freeze_column: { ru: "Первый столбец", en: "First column", tr: "İlk sütunu", kk: "Бірінші бағанды" },
  unfreeze: { ru: "Снять закрепление", en: "Unfreeze", tr: "Dondurmayı kaldır", kk: "Бекітуді алу" },
  hide_rows: {
    ru: "{count, plural, =1 {Скрыть строку {lines}} other {Скрыть строки {lines}}}",
    en: "{count, plural, =1 {Hide row {lines}} other {Hide rows {lines}}}",
    tr: "{count, plural, =1 {{lines}. satırı gizle} other {{lines}. satırları gizle}}",
    kk: "{count, plural, =1 {{lines}-жолды жасыру} other {{lines}-жолдарды жасыру}}",
  },
  hide_columns: {
    ru: "{count, plural, =1 {Скрыть столбец {lines}} other {Скрыть столбцы {lines}}}",
    en: "{count, plural, =1 {Hide column {lines}} other {Hide columns {lines}}}",
    tr: "{count, plural, =1 {{lines} sütununu gizle} other {{lines} sütunlarını gizle}}",
    kk: "{count, plural, =1 {{lines} бағанын жасыру} other {{lines} бағандарын жасыру}}",
  },
  show_rows: { ru: "Показать строки", en: "Show rows", tr: "Satırları göster", kk: "Жолдарды көрсету" },
  show_columns: { ru: "Показать столбцы", en: "Show columns", tr: "Sütunları göster", kk: "Бағандарды көрсету" },
});

import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  freeze: { ru: "Закрепить", en: "Freeze", tr: "Dondur", kk: "Бекіту" },
  freeze_cell: {
    ru: "До текущей ячейки",
    en: "Up to the active cell",
    tr: "Etkin hücreye kadar",
    kk: "Ағымдағы ұяшыққа дейін",
  },
  freeze_row: { ru: "Первую строку", en: "The first row", tr: "İlk satırı", kk: "Бірінші жолды" },
  freeze_column: { ru: "Первый столбец", en: "The first column", tr: "İlk sütunu", kk: "Бірінші бағанды" },
  unfreeze: { ru: "Снять закрепление", en: "Unfreeze all", tr: "Dondurmayı kaldır", kk: "Бекітуді алу" },
  hide_rows: { ru: "Скрыть строки", en: "Hide rows", tr: "Satırları gizle", kk: "Жолдарды жасыру" },
  hide_columns: { ru: "Скрыть столбцы", en: "Hide columns", tr: "Sütunları gizle", kk: "Бағандарды жасыру" },
  show_rows: { ru: "Показать строки", en: "Show rows", tr: "Satırları göster", kk: "Жолдарды көрсету" },
  show_columns: { ru: "Показать столбцы", en: "Show columns", tr: "Sütunları göster", kk: "Бағандарды көрсету" },
});

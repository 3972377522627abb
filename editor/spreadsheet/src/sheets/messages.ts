import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  sheets: { ru: "Листы", en: "Sheets", tr: "Sayfalar", kk: "Парақтар" },
  no_cells_yet: {
    ru: "Эта версия пока не показывает ячейки. Таблица сохраняется со всем, что в ней есть.",
    en: "This version doesn't show cells yet. The spreadsheet is saved with all that it has.",
    tr: "Bu sürüm henüz hücreleri göstermiyor. Tablo, içindeki her şeyle birlikte kaydedilir.",
    kk: "Бұл нұсқа әзірге ұяшықтарды көрсетпейді. Кесте ішіндегінің бәрімен бірге сақталады.",
  },
  empty: { ru: "пустой", en: "empty", tr: "boş", kk: "бос" },
  hidden: { ru: "скрыт", en: "hidden", tr: "gizli", kk: "жасырын" },
  unsupported: { ru: "без ячеек", en: "no cells", tr: "hücresiz", kk: "ұяшықсыз" },
});

/*
 * Holds the labels of the two sort actions and the texts of the dialog that asks before merged
 * cells are split, in four languages.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * The Russian `confirm` button mentions only sorting, so `title` and `message` have to say that
 * cells will be unmerged.
 */
export const { t } = createMessages({
  sort_asc: {
    ru: "По возрастанию",
    en: "Sort ascending",
    tr: "Artan sırala",
    kk: "Өсу ретімен",
  },
  sort_desc: {
    ru: "По убыванию",
    en: "Sort descending",
    tr: "Azalan sırala",
    kk: "Кему ретімен",
  },
  title: {
    ru: "Отменить объединение ячеек?",
    en: "Unmerge cells?",
    tr: "Hücre birleştirme kaldırılsın mı?",
    kk: "Ұяшықтар ажыратылсын ба?",
  },
  message: {
    ru: "В сортируемых строках есть объединённые ячейки. Чтобы отсортировать данные, объединение придётся отменить.",
    en: "Some of these rows have merged cells, which must be unmerged before the data can be sorted.",
    tr: "Bu satırlarda birleştirilmiş hücreler var. Verileri sıralamak için birleştirmenin kaldırılması gerekir.",
    kk: "Бұл жолдарда біріктірілген ұяшықтар бар. Деректерді сұрыптау үшін оларды ажырату керек.",
  },
  cancel: { ru: "Отмена", en: "Cancel", tr: "İptal", kk: "Бас тарту" },
  confirm: {
    ru: "Сортировать",
    en: "Unmerge and sort",
    tr: "Birleştirmeyi kaldır ve sırala",
    kk: "Ажыратып, сұрыптау",
  },
});

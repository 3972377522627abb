import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  sort_asc: {
    ru: "Сортировать от А до Я",
    en: "Sort A to Z",
    tr: "A’dan Z’ye sırala",
    kk: "А-дан Я-ға дейін сұрыптау",
  },
  sort_desc: {
    ru: "Сортировать от Я до А",
    en: "Sort Z to A",
    tr: "Z’den A’ya sırala",
    kk: "Я-дан А-ға дейін сұрыптау",
  },
  title: {
    ru: "Разделить объединённые ячейки?",
    en: "Unmerge the cells?",
    tr: "Hücreler ayrılsın mı?",
    kk: "Біріктірілген ұяшықтарды бөлу керек пе?",
  },
  message: {
    ru: "В сортируемых строках есть объединённые ячейки. Чтобы отсортировать данные, их придётся разделить.",
    en: "There are merged cells in these rows. They have to be unmerged for the data to be sorted.",
    tr: "Bu satırlarda birleştirilmiş hücreler var. Verileri sıralamak için bunların ayrılması gerekir.",
    kk: "Бұл жолдарда біріктірілген ұяшықтар бар. Деректерді сұрыптау үшін оларды бөлу керек.",
  },
  cancel: { ru: "Отмена", en: "Cancel", tr: "İptal", kk: "Бас тарту" },
  confirm: { ru: "Разделить и сортировать", en: "Unmerge and sort", tr: "Ayır ve sırala", kk: "Бөліп, сұрыптау" },
});

/*
 * Holds the texts that gestures show, in four languages: labels for freezing and resizing, and the
 * question before dropped cells replace data.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * The names in braces are filled in by the caller, so they must be the same in each language and
 * match the values that are passed, such as the count from dragFreezeLine. The counts follow a
 * colon, so the nouns needn't agree with the number. A size marked as a number is formatted for
 * the language.
 */
export const { t } = createMessages({
  frozen_columns: {
    ru: "Закреплено столбцов: {count}",
    en: "Frozen columns: {count}",
    tr: "Dondurulan sütun: {count}",
    kk: "Бекітілген бағандар: {count}",
  },
  frozen_rows: {
    ru: "Закреплено строк: {count}",
    en: "Frozen rows: {count}",
    tr: "Dondurulan satır: {count}",
    kk: "Бекітілген жолдар: {count}",
  },
  column_size: {
    ru: "{pixels} пикс. ({size, number} симв.)",
    en: "{pixels} px ({size, number} characters)",
    tr: "{pixels} piksel ({size, number} karakter)",
    kk: "{pixels} пикс. ({size, number} таңба)",
  },
  row_size: {
    ru: "{pixels} пикс. ({size, number} пт)",
    en: "{pixels} px ({size, number} pt)",
    tr: "{pixels} piksel ({size, number} nk)",
    kk: "{pixels} пикс. ({size, number} пт)",
  },
  replace: {
    ru: "Заменить данные?",
    en: "Replace the data?",
    tr: "Veriler değiştirilsin mi?",
    kk: "Деректер ауыстырылсын ба?",
  },
  replace_message: {
    ru: "Там, куда вы перетащили ячейки, уже есть данные.",
    en: "There is already data where you have dropped the cells.",
    tr: "Hücreleri bıraktığınız yerde zaten veri var.",
    kk: "Ұяшықтарды апарған жерде деректер бар.",
  },
  replace_submit: { ru: "Заменить", en: "Replace", tr: "Değiştir", kk: "Ауыстыру" },
  cancel: { ru: "Отмена", en: "Cancel", tr: "İptal", kk: "Бас тарту" },
});

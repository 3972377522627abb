/*
 * Holds the texts of the search bar and of the replace notices in four languages, and exports `t`,
 * which looks them up by key. `SearchBar` passes the search areas themselves as keys, so `sheet`,
 * `range` and `file` must keep the names of `SearchArea`. `showReplaceResult` chooses among the
 * error keys by the reason for skipping, and fills in the counts.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * Placeholders are matched by name, not by position, so Turkish can put `{sheetsCount}` before
 * `{count}`. The names must be the same in each language. English needs plural forms: a count of 1
 * gives "1 cell has changed.", and 3 gives "3 cells have changed." Russian and Kazakh put the
 * number after a colon, so the noun needn't agree with it. `locked_message` is appended to a
 * success message, so both must be whole sentences. The tests match parts of the Russian texts.
 */
export const { t } = createMessages({
  select_search_area_label: { ru: "Где искать", en: "Search in", tr: "Arama yeri", kk: "Қайдан іздеу" },
  sheet: { ru: "Этот лист", en: "This sheet", tr: "Bu çalışma sayfası", kk: "Осы парақ" },
  range: { ru: "Диапазон", en: "Range", tr: "Aralık", kk: "Ауқым" },
  file: { ru: "Вся книга", en: "Whole workbook", tr: "Tüm kitap", kk: "Бүкіл кітап" },
  area_input_label: { ru: "Диапазон ячеек", en: "Cell range", tr: "Hücre aralığı", kk: "Ұяшықтар ауқымы" },
  error_title: {
    ru: "Ничего не заменено",
    en: "Nothing was replaced",
    tr: "Hiçbir şey değiştirilmedi",
    kk: "Ештеңе ауыстырылмады",
  },
  error_message: {
    ru: "В самих значениях ячеек такого текста нет.",
    en: "The cells’ own values don’t contain this text.",
    tr: "Hücrelerin kendi değerlerinde bu metin yok.",
    kk: "Ұяшықтардың өз мәндерінде мұндай мәтін жоқ.",
  },
  error_formula_message: {
    ru: "Этот текст получен по формуле. Измените саму формулу.",
    en: "This text is the result of a formula. Change the formula itself.",
    tr: "Bu metni bir formül veriyor. Formülün kendisini değiştirin.",
    kk: "Бұл мәтін формула арқылы алынған. Формуланың өзін өзгертіңіз.",
  },
  error_protected_sheet_message: {
    ru: "Лист защищён, поэтому текст на нём не заменить.",
    en: "The sheet is protected, so its text can’t be replaced.",
    tr: "Çalışma sayfası korumalı olduğundan metni değiştirilemez.",
    kk: "Парақ қорғалған, сондықтан мәтінін ауыстыруға болмайды.",
  },
  error_mixed_message: {
    ru: "Этот текст получен по формулам или находится на защищённом листе.",
    en: "This text is the result of formulas, or is on a protected sheet.",
    tr: "Bu metni formüller veriyor veya çalışma sayfası korumalı.",
    kk: "Бұл мәтін формулалар арқылы алынған немесе қорғалған парақта тұр.",
  },
  success_title: { ru: "Замена выполнена", en: "Replaced", tr: "Değiştirildi", kk: "Ауыстырылды" },
  success_message_sheet: {
    ru: "Изменено ячеек: {count}.",
    en: "{count, plural, one {# cell has} other {# cells have}} changed.",
    tr: "{count} hücre değişti.",
    kk: "Өзгерген ұяшықтар: {count}.",
  },
  locked_message: {
    ru: "Защищённых ячеек осталось без изменений: {count}.",
    en: "{count, plural, one {# protected cell was} other {# protected cells were}} left unchanged.",
    tr: "{count} korumalı hücre değişmedi.",
    kk: "Өзгермей қалған қорғалған ұяшықтар: {count}.",
  },
  success_message_all_sheet: {
    ru: "Изменено ячеек: {count}, листов: {sheetsCount}.",
    en: "{count, plural, one {# cell has} other {# cells have}} changed on {sheetsCount, plural, one {# sheet} other {# sheets}}.",
    tr: "{sheetsCount} çalışma sayfasında {count} hücre değişti.",
    kk: "Өзгерген ұяшықтар: {count}, парақтар: {sheetsCount}.",
  },
});

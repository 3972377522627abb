/*
 * Holds the texts of the spelling check in Russian, English, Turkish and Kazakh, and exports `t`
 * for access to them.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * Each key has a text in all four languages, so a new key needs four as well. `done_in_part` names
 * Russian and English as the checked languages, which has to agree with the members of
 * `SpellcheckLanguage`: a dictionary for a further language makes this text wrong in all four
 * translations. `correct_to` labels the replacement, while `correct` names the action. `why` gives
 * the reason for `unavailable`, and tells users that they can go on working.
 */
export const { t } = createMessages({
  check: { ru: "Орфография…", en: "Spelling…", tr: "Yazım denetimi…", kk: "Емле…" },
  auto: {
    ru: "Подчёркивать ошибки",
    en: "Check spelling as you type",
    tr: "Yazarken yazımı denetle",
    kk: "Қателердің астын сызу",
  },
  add: { ru: "Добавить в словарь", en: "Add to dictionary", tr: "Sözlüğe ekle", kk: "Сөздікке қосу" },
  ignore: { ru: "Пропустить", en: "Ignore", tr: "Yoksay", kk: "Өткізіп жіберу" },
  no_suggestions: { ru: "Нет вариантов", en: "No suggestions", tr: "Öneri yok", kk: "Нұсқалар жоқ" },
  title: { ru: "Орфография", en: "Spelling", tr: "Yazım denetimi", kk: "Емле" },
  searching: { ru: "Идёт проверка…", en: "Checking…", tr: "Denetleniyor…", kk: "Тексерілуде…" },
  correct_to: { ru: "Заменить на", en: "Change to", tr: "Şununla değiştir", kk: "Мынаған ауыстыру" },
  correct: { ru: "Заменить", en: "Change", tr: "Değiştir", kk: "Ауыстыру" },
  done: {
    ru: "Проверка орфографии завершена.",
    en: "The spelling check is complete.",
    tr: "Yazım denetimi tamamlandı.",
    kk: "Емлені тексеру аяқталды.",
  },
  done_in_part: {
    ru: "Проверены только русские и английские слова. Для других языков этого документа словаря нет.",
    en: "Only English and Russian words were checked. There is no dictionary for the other languages of this document.",
    tr: "Yalnızca İngilizce ve Rusça sözcükler denetlendi. Bu belgedeki diğer diller için sözlük yok.",
    kk: "Тек орыс және ағылшын сөздері тексерілді. Осы құжаттың басқа тілдеріне сөздік жоқ.",
  },
  close: { ru: "Закрыть", en: "Close", tr: "Kapat", kk: "Жабу" },
  unavailable: {
    ru: "Проверка орфографии недоступна",
    en: "Spelling can’t be checked",
    tr: "Yazım denetimi kullanılamıyor",
    kk: "Емлені тексеру қолжетімсіз",
  },
  why: {
    ru: "Не удалось загрузить словарь. С документом можно работать как обычно.",
    en: "A dictionary couldn’t be loaded. You can work on the document as usual.",
    tr: "Sözlük yüklenemedi. Belge üzerinde her zamanki gibi çalışabilirsiniz.",
    kk: "Сөздікті жүктеу мүмкін болмады. Құжатпен әдеттегідей жұмыс істей беруге болады.",
  },
});

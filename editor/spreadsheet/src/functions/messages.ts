/*
 * Holds the translations for the function menus and the function search, and exports the lookup
 * `t` for them.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * The keys from `math` to `information` must match the entries of `CATEGORIES`, which are passed
 * to `t` as they are: "lookup" gives "Lookup and reference" in English. A new category therefore
 * needs a key here too. The first two keys label the submenu of all functions and its search
 * field.
 */
export const { t } = createMessages({
  all_functions: { ru: "Все функции", en: "All functions", tr: "Tüm işlevler", kk: "Барлық функциялар" },
  find_function: { ru: "Найти функцию", en: "Find a function", tr: "İşlev bul", kk: "Функцияны табу" },
  math: { ru: "Математические", en: "Mathematical", tr: "Matematik", kk: "Математикалық" },
  statistics: { ru: "Статистические", en: "Statistical", tr: "İstatistik", kk: "Статистикалық" },
  text: { ru: "Текстовые", en: "Text", tr: "Metin", kk: "Мәтіндік" },
  date: { ru: "Дата и время", en: "Date and time", tr: "Tarih ve saat", kk: "Күн мен уақыт" },
  logical: { ru: "Логические", en: "Logical", tr: "Mantıksal", kk: "Логикалық" },
  lookup: { ru: "Ссылки и поиск", en: "Lookup and reference", tr: "Arama ve başvuru", kk: "Сілтемелер мен іздеу" },
  financial: { ru: "Финансовые", en: "Financial", tr: "Finansal", kk: "Қаржылық" },
  engineering: { ru: "Инженерные", en: "Engineering", tr: "Mühendislik", kk: "Инженерлік" },
  database: { ru: "Базы данных", en: "Database", tr: "Veritabanı", kk: "Дерекқор" },
  information: { ru: "Проверка значений", en: "Information", tr: "Bilgi", kk: "Мәндерді тексеру" },
});

/*
 * Holds the interface texts for choosing from a list, searching it and naming data validation,
 * each in four languages.
 */
import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  open: { ru: "Выбрать из списка", en: "Choose from the list", tr: "Listeden seç", kk: "Тізімнен таңдау" },
  validations: { ru: "Проверка данных", en: "Data validation", tr: "Veri doğrulama", kk: "Деректерді тексеру" },
  search: { ru: "Найти", en: "Find", tr: "Bul", kk: "Табу" },
  nothing_found: { ru: "Ничего не найдено", en: "Nothing found", tr: "Bir şey bulunamadı", kk: "Ештеңе табылмады" },
});

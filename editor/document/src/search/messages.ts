/*
 * Creates the translation function for two messages about replacing, in four languages. Only the
 * English texts branch on `count`, so 1 gives "1 replacement made" and 3 gives "3 replacements
 * made"; the others insert the number into a fixed sentence.
 */
import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  replaced: {
    ru: "Выполнено замен: {count}",
    en: "{count, plural, one {# replacement} other {# replacements}} made",
    tr: "{count} değiştirme yapıldı",
    kk: "Орындалған ауыстырулар: {count}",
  },
  left: {
    ru: "Сноски и надписи пока нельзя редактировать. В них пропущено совпадений: {count}.",
    en: "Notes and text boxes can’t be edited yet. {count, plural, one {# match} other {# matches}} left there.",
    tr: "Notlar ve metin kutuları henüz düzenlenemiyor. Orada {count} eşleşme atlandı.",
    kk: "Түсіндірмелер мен жазу өрістерін әзірге өңдеу мүмкін емес. Оларда қалған сәйкестіктер: {count}.",
  },
});

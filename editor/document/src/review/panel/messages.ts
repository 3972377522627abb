/*
 * Holds the texts of the review panel in four languages and exports the t function that looks them
 * up by key. ReviewCard builds the keys in_header and in_footer from the kind of the text's root,
 * so renaming them means changing that template too.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * Russian needs three plural forms: 21 takes "one", 2 takes "few", and 5 falls to "other" because
 * no "many" branch is given. Turkish and Kazakh keep the noun unchanged after a number, so a bare
 * count is enough.
 */
export const { t } = createMessages({
  changes: {
    ru: "{count, plural, one {# исправление} few {# исправления} other {# исправлений}}",
    en: "{count, plural, one {# change} other {# changes}}",
    tr: "{count} değişiklik",
    kk: "{count} түзету",
  },
  comments: {
    ru: "{count, plural, one {# комментарий} few {# комментария} other {# комментариев}}",
    en: "{count, plural, one {# comment} other {# comments}}",
    tr: "{count} yorum",
    kk: "{count} пікір",
  },
  all_changes: { ru: "Все исправления", en: "All changes", tr: "Tüm değişiklikler", kk: "Барлық түзетулер" },
  empty: {
    ru: "Исправлений и комментариев нет",
    en: "No changes or comments",
    tr: "Değişiklik veya yorum yok",
    kk: "Түзетулер мен пікірлер жоқ",
  },
  hidden: {
    ru: "Исправления в этом виде не показаны",
    en: "Changes aren’t shown in this view",
    tr: "Değişiklikler bu görünümde gösterilmez",
    kk: "Түзетулер бұл көріністе көрсетілмейді",
  },
  in_header: { ru: "В верхнем колонтитуле", en: "In a header", tr: "Üst bilgide", kk: "Жоғарғы колонтитулда" },
  in_footer: { ru: "В нижнем колонтитуле", en: "In a footer", tr: "Alt bilgide", kk: "Төменгі колонтитулда" },
  in_note: {
    ru: "В сноске или надписи: только просмотр",
    en: "In a note or a text box: view only",
    tr: "Dipnotta veya metin kutusunda: yalnızca görüntüleme",
    kk: "Түсіндірмеде не жазу өрісінде: тек қарау",
  },
  text_gone: {
    ru: "Текста, о котором шла речь, больше нет",
    en: "The text of this comment was deleted",
    tr: "İlgili metin artık yok",
    kk: "Сөз болған мәтін енді жоқ",
  },
});

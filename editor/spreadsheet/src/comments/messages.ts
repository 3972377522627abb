/*
 * Provides the texts of the comments panel and commands in Russian, English, Turkish and Kazakh;
 * `t` looks them up by key, as in `t("empty")` for a panel without threads.
 */
import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  panel: { ru: "Комментарии", en: "Comments", tr: "Yorumlar", kk: "Пікірлер" },
  empty: { ru: "Комментариев нет", en: "No comments", tr: "Yorum yok", kk: "Пікірлер жоқ" },
  no_cell: { ru: "ячейки больше нет", en: "deleted cell", tr: "hücre artık yok", kk: "ұяшық енді жоқ" },
  reply: { ru: "Ответить на комментарий", en: "Reply to the comment", tr: "Yorumu yanıtla", kk: "Пікірге жауап беру" },
  delete_thread: { ru: "Удалить комментарий", en: "Delete the comment", tr: "Yorumu sil", kk: "Пікірді жою" },
});

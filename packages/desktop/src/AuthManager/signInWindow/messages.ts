/*
 * Provides the texts of the sign-in window in four languages, which callers look up through `t`.
 */
import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  close: { ru: "Закрыть вход", en: "Close sign-in", tr: "Oturum açmayı kapat", kk: "Кіруді жабу" },
  waiting: {
    ru: "Открываем страницу входа…",
    en: "Opening the sign-in page…",
    tr: "Oturum açma sayfası açılıyor…",
    kk: "Кіру беті ашылуда…",
  },
});

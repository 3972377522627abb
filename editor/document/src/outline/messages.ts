/*
 * Holds the texts of the outline in four languages; `t` looks one up by its key, such as
 * `navigation` for the pane's title.
 */
import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  navigation: { ru: "Навигация", en: "Navigation", tr: "Gezinti", kk: "Шарлау" },
  no_headings: {
    ru: "Примените к тексту стили заголовков, и они появятся здесь.",
    en: "Give your headings a heading style, and they will appear here.",
    tr: "Başlıklarınıza başlık stili uygulayın, burada görünecekler.",
    kk: "Мәтінге тақырып мәнерлерін қолдансаңыз, олар осында шығады.",
  },
});

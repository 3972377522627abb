/*
 * Provides the interface texts of the contents feature in four languages, looked up by key.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * `settings` is both the label of the settings action and the title of its panel, so it's needed
 * before the panel's own code is loaded.
 */
export const { t } = createMessages({
  contents: { ru: "Оглавление", en: "Table of contents", tr: "İçindekiler", kk: "Мазмұны" },
  no_headings: {
    ru: "Примените к тексту стили заголовков и обновите оглавление: они появятся здесь.",
    en: "Give your headings a heading style and update the table of contents: they will appear here.",
    tr: "Başlıklarınıza başlık stili uygulayıp içindekileri güncelleyin: burada görünecekler.",
    kk: "Мәтінге тақырып мәнерлерін қолданып, мазмұнды жаңартыңыз: олар осында шығады.",
  },
  settings: {
    ru: "Настройки оглавления",
    en: "Table of contents settings",
    tr: "İçindekiler ayarları",
    kk: "Мазмұн параметрлері",
  },
});

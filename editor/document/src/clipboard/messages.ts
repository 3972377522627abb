/*
 * Defines the texts for pasting in Russian, English, Turkish and Kazakh: the label for pasting
 * without formatting, the progress text and the explanation for content that was left out. Other
 * modules get them through `t`.
 */
import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  paste_text: {
    ru: "Вставить без форматирования",
    en: "Paste without formatting",
    tr: "Biçimlendirmeden yapıştır",
    kk: "Пішімдеусіз қою",
  },
  pasting: { ru: "Вставка…", en: "Pasting…", tr: "Yapıştırılıyor…", kk: "Қойылуда…" },
  left_out_why: {
    ru: "Некоторые сноски, диаграммы, изображения, ссылки или комментарии нельзя перенести в это место.",
    en: "Some notes, charts, pictures, links or comments can’t be pasted here.",
    tr: "Bazı dipnotlar, grafikler, resimler, bağlantılar veya yorumlar buraya taşınamıyor.",
    kk: "Кейбір түсіндірмелерді, диаграммаларды, суреттерді, сілтемелерді не пікірлерді бұл жерге көшіру мүмкін емес.",
  },
});

/*
 * Holds the labels of the character formatting controls in four languages and exports the function
 * that looks them up.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * Some keys are tied to code elsewhere: switchOf and placeOf use one string as the action name,
 * the font style property or value, and the message key, so renaming "bold" or "subscript" here
 * breaks their labels. The {points} placeholder must keep its name in every translation, because
 * the letter spacing menu passes the amount under it. That amount has no sign, so the words
 * themselves must say whether the text is condensed or expanded.
 */
export const { t } = createMessages({
  text: { ru: "Текст", en: "Text", tr: "Metin", kk: "Мәтін" },
  bold: { ru: "Полужирный", en: "Bold", tr: "Kalın", kk: "Қалың" },
  italic: { ru: "Курсив", en: "Italic", tr: "İtalik", kk: "Көлбеу" },
  underline: { ru: "Подчёркнутый", en: "Underline", tr: "Altı çizili", kk: "Асты сызылған" },
  strike: { ru: "Зачёркнутый", en: "Strikethrough", tr: "Üstü çizili", kk: "Сызылған" },
  superscript: { ru: "Надстрочный", en: "Superscript", tr: "Üst simge", kk: "Жолүсті" },
  subscript: { ru: "Подстрочный", en: "Subscript", tr: "Alt simge", kk: "Жоласты" },
  font: { ru: "Шрифт", en: "Font", tr: "Yazı tipi", kk: "Қаріп" },
  size: { ru: "Размер шрифта", en: "Font size", tr: "Yazı tipi boyutu", kk: "Қаріп өлшемі" },
  color: { ru: "Цвет текста", en: "Text colour", tr: "Metin rengi", kk: "Мәтін түсі" },
  automatic: { ru: "Автоматически", en: "Automatic", tr: "Otomatik", kk: "Автоматты" },
  shading: { ru: "Цвет выделения", en: "Highlight colour", tr: "Vurgu rengi", kk: "Ерекшелеу түсі" },
  no_shading: { ru: "Без выделения", en: "No highlight", tr: "Vurgu yok", kk: "Ерекшелеусіз" },
  spacing: { ru: "Межбуквенный интервал", en: "Letter spacing", tr: "Harf aralığı", kk: "Әріпаралық қашықтық" },
  normal: { ru: "Обычный", en: "Normal", tr: "Normal", kk: "Қалыпты" },
  condensed: {
    ru: "Уплотнённый на {points} пт",
    en: "Condensed by {points} pt",
    tr: "{points} nk daraltılmış",
    kk: "{points} пт тығыздалған",
  },
  expanded: {
    ru: "Разреженный на {points} пт",
    en: "Expanded by {points} pt",
    tr: "{points} nk genişletilmiş",
    kk: "{points} пт сиретілген",
  },
  clear: {
    ru: "Очистить форматирование",
    en: "Clear formatting",
    tr: "Biçimlendirmeyi temizle",
    kk: "Пішімдеуді тазалау",
  },
});

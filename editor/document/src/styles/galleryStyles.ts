/*
 * Chooses, names and sorts the paragraph styles that the gallery lists. `parseName` recognises a
 * built-in style by its English name. `styleNameOf` uses the result to translate the name and
 * `galleryStyles` to rank the style, so a style with a translated name also gets a place in the
 * fixed order.
 */
import { createMessages, createTextComparer, getLocale } from "@zorvy/i18n";
import type { DocumentNode, StyleClass } from "@zorvy/zizove";

const { t } = createMessages({
  unknown: { ru: "Неизвестный стиль", en: "Unknown style", tr: "Bilinmeyen stil", kk: "Белгісіз мәнер" },
  normal: { ru: "Обычный", en: "Normal", tr: "Normal", kk: "Қалыпты" },
  title: { ru: "Название", en: "Title", tr: "Konu başlığı", kk: "Атауы" },
  subtitle: { ru: "Подзаголовок", en: "Subtitle", tr: "Alt başlık", kk: "Тақырыпша" },
  heading: { ru: "Заголовок {level}", en: "Heading {level}", tr: "Başlık {level}", kk: "{level}-тақырып" },
  toc: { ru: "Оглавление {level}", en: "Contents {level}", tr: "İçindekiler {level}", kk: "{level}-мазмұн" },
  "no spacing": { ru: "Без интервала", en: "No spacing", tr: "Aralık yok", kk: "Аралықсыз" },
  "list paragraph": { ru: "Абзац списка", en: "List paragraph", tr: "Liste paragrafı", kk: "Тізім абзацы" },
  "body text": { ru: "Основной текст", en: "Body text", tr: "Gövde metni", kk: "Негізгі мәтін" },
  quote: { ru: "Цитата", en: "Quote", tr: "Alıntı", kk: "Дәйексөз" },
  caption: { ru: "Название объекта", en: "Caption", tr: "Resim yazısı", kk: "Нысан атауы" },
  header: { ru: "Верхний колонтитул", en: "Header", tr: "Üst bilgi", kk: "Жоғарғы колонтитул" },
  footer: { ru: "Нижний колонтитул", en: "Footer", tr: "Alt bilgi", kk: "Төменгі колонтитул" },
});

/** In files, the names of built-in styles are always in English. These are listed first, in this order. */
const usualNames = [
  ...(["normal", "title", "subtitle", "heading", "no spacing", "body text", "list paragraph"] as const),
  ...(["quote", "caption", "toc", "header", "footer"] as const),
];

function parseName({ name = "" }: StyleClass) {
  // "Heading 2" gives "heading" and "2". "Heading 10" stays whole, because a level is one digit
  // from 1 to 9, and so isn't a usual name. Neither is "heading" without a level or "title 2" with
  // one. The `s` flag lets even a name with line breaks match, which the `!` relies on.
  const [, word, level = ""] = /^(.*?)(?: ([1-9]))?$/s.exec(name.toLowerCase())!;
  const hasLevels = word === "heading" || word === "toc";
  return { usual: hasLevels === (level !== "") ? usualNames.find((usual) => usual === word) : undefined, level };
}

/** Returns the displayed name of a style. */
export function styleNameOf(style: StyleClass): string {
  const { usual, level } = parseName(style);
  // An empty name counts as a missing one.
  return usual ? t(usual, { level }) : style.name || t("unknown");
}

/**
 * Returns the paragraph styles for the gallery: those that the file recommends or that users have created, and all that
 * are in use, except hidden ones.
 */
export function galleryStyles({ styles }: DocumentNode): StyleClass[] {
  const { usedStyles } = styles;
  // The default style is offered even if it is hidden, but any other hidden style is left out even
  // if it is in use. `semiHidden` only matters for custom styles that are neither used nor
  // recommended.
  const isOffered = (style: StyleClass) =>
    style.default ||
    (!style.hidden && (usedStyles.has(style.styleId) || style.quick || (style.customStyle && !style.semiHidden)));
  // The default style gets -1, usual ones 0 to 11 and the others 12. All headings share rank 3, so
  // the comparison of displayed names puts "Heading 1" before "Heading 2".
  const rankOf = (style: StyleClass) => {
    const { usual } = parseName(style);
    return style.default ? -1 : usual ? usualNames.indexOf(usual) : usualNames.length;
  };
  const compare = createTextComparer(getLocale());
  return [...styles.stylesList.values()]
    .filter((style) => style.type === "paragraph" && isOffered(style))
    .sort((a, b) => rankOf(a) - rankOf(b) || compare(styleNameOf(a), styleNameOf(b)));
}

/*
 * Provides the texts of the settings panel in four languages, looked up by key.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * The panel builds the keys of its presets as `preset_` plus `dots`, `plain` or `links`, so
 * renaming one here requires the same change there. `level` and `indent` need a `level` parameter:
 * with 2, `level` reads "Level 2" in English, while the Kazakh text puts the number first.
 */
export const { t } = createMessages({
  no_contents: {
    ru: "Поставьте курсор в оглавление, чтобы настроить его.",
    en: "Put the cursor in a table of contents to set it up.",
    tr: "Ayarlamak için imleci içindekiler tablosuna getirin.",
    kk: "Баптау үшін меңзерді мазмұнға қойыңыз.",
  },
  look: { ru: "Вид", en: "Style", tr: "Görünüm", kk: "Көрінісі" },
  preset_dots: { ru: "С точками", en: "With dots", tr: "Noktalı", kk: "Нүктелермен" },
  preset_plain: { ru: "Простое", en: "Plain", tr: "Sade", kk: "Қарапайым" },
  preset_links: { ru: "Ссылками", en: "As links", tr: "Bağlantılı", kk: "Сілтемелермен" },
  page_numbers: { ru: "Номера страниц", en: "Page numbers", tr: "Sayfa numaraları", kk: "Бет нөмірлері" },
  levels: {
    ru: "Уровни и отступы",
    en: "Levels and indents",
    tr: "Düzeyler ve girintiler",
    kk: "Деңгейлер мен шегіністер",
  },
  level: { ru: "Уровень {level}", en: "Level {level}", tr: "Düzey {level}", kk: "{level}-деңгей" },
  indent: {
    ru: "Отступ уровня {level}",
    en: "Indent of level {level}",
    tr: "Düzey {level} girintisi",
    kk: "{level}-деңгей шегінісі",
  },
});

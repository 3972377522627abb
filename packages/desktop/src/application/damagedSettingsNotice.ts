/*
 * Turns the paths of saved settings files into a warning in the user's language, and leaves
 * showing it to the caller.
 */
import { createMessages } from "@zorvy/i18n";
import type { DialogEntry } from "@zorvy/utils";

/**
 * Each description ends with a colon because the paths follow it.
 */
const { t } = createMessages({
  title: {
    ru: "В файле настроек ошибка",
    en: "There is a mistake in the settings file",
    tr: "Ayar dosyasında bir hata var",
    kk: "Баптаулар файлында қате бар",
  },
  description: {
    ru: "Язык остался прежним, остальные настройки начинаются заново. Старый файл сохранён здесь:",
    en: "The language stays, and all other settings start anew. The old file is kept here:",
    tr: "Dil aynı kaldı, diğer ayarlar baştan başlıyor. Eski dosya burada saklanıyor:",
    kk: "Тіл бұрынғыша қалды, қалған баптаулар қайтадан басталады. Ескі файл мына жерде сақталды:",
  },
});

/** Tells where the copies are of settings that can't be read, if there are any. */
export function damagedSettingsNotice(copies: readonly string[]): DialogEntry | undefined {
  if (!copies.length) return;
  // The empty string separates the sentence from the paths, so two copies make four lines, with
  // each path on its own.
  return { severity: "WARNING", title: t("title"), description: [t("description"), "", ...copies].join("\n") };
}

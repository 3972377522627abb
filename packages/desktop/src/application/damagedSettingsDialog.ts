/*
 * Builds the warning that lists where copies of damaged settings are kept. `runApplication` shows
 * it after the start, once all settings have been read, unless the storage itself has failed.
 */
import { createMessages } from "@zorvy/i18n";
import type { DialogEntry } from "@zorvy/utils";

const { t } = createMessages({
  title: {
    ru: "В файле настроек ошибка",
    en: "The settings file contains an error",
    tr: "Ayar dosyasında bir hata var",
    kk: "Баптаулар файлында қате бар",
  },
  description: {
    ru: "Язык остался прежним, остальные настройки сброшены. Старый файл сохранён здесь:",
    en: "All settings except the language have been reset. The old file is kept here:",
    tr: "Dil aynı kaldı, diğer ayarlar sıfırlandı. Eski dosya burada saklanıyor:",
    kk: "Тіл бұрынғыша қалды, қалған баптаулар бастапқы күйге қайтарылды. Ескі файл мына жерде сақталды:",
  },
});

/** Tells the user where copies of damaged settings are. Returns `undefined` if there are none. */
export function damagedSettingsDialog(copies: readonly string[]): DialogEntry | undefined {
  if (!copies.length) return;
  // One copy gives the sentence, an empty line and the path. No buttons are set, so `ZorvyDialog`
  // shows its single default one.
  return { severity: "WARNING", title: t("title"), description: [t("description"), "", ...copies].join("\n") };
}

import { createMessages } from "@zorvy/i18n";
import type { DialogEntry } from "@zorvy/utils";

const { t } = createMessages({
  title: {
    ru: "В файле настроек ошибка",
    en: "There is a mistake in the settings file",
    tr: "Ayar dosyasında bir hata var",
    kk: "Баптаулар файлында қате бар",
  },
  description: {
    ru: "Настройки из него не действуют. Закройте приложение, исправьте эту копию и верните ей прежнее имя:",
    en: "Its settings can’t be used. Close the application, correct this copy, and give it back its old name:",
    tr: "İçindeki ayarlar kullanılamıyor. Uygulamayı kapatın, bu kopyayı düzeltin ve ona eski adını geri verin:",
    kk: "Ондағы баптаулар қолданылмайды. Қолданбаны жауып, осы көшірмені түзетіңіз де, бұрынғы атын қайтарыңыз:",
  },
});

/** Tells where the copies are of settings that can't be read, if there are any. */
export function damagedSettingsNotice(copies: readonly string[]): DialogEntry | undefined {
  if (!copies.length) return;
  return { severity: "WARNING", title: t("title"), description: [t("description"), "", ...copies].join("\n") };
}

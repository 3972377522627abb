/*
 * Builds the warning shown when the user's data can't be written. Both outcomes share the title
 * and the single button, and differ only in the description. startApplication shows the "refused"
 * variant before it quits.
 */
import { createMessages } from "@zorvy/i18n";
import type { DialogEntry } from "@zorvy/utils";

/**
 * The keys "limited" and "refused" must stay equal to the values of the outcome parameter, because
 * storageDialog passes that value straight to t as the message key. A new outcome therefore needs
 * a message of the same name.
 */
const { t } = createMessages({
  title: {
    ru: "Домашняя папка недоступна для записи",
    en: "Your home folder can’t be written to",
    tr: "Ana klasörünüze yazılamıyor",
    kk: "Үй қалтасына жазу мүмкін емес",
  },
  limited: {
    ru: "На диске нет места, или он доступен только для чтения. Документы можно открывать, но их резервные копии и настройки приложения не сохранятся",
    en: "The disk is full or read-only. You can open documents, but their recovery copies and the application’s settings won’t be kept.",
    tr: "Disk dolu veya salt okunur. Belgeleri açabilirsiniz, ancak kurtarma kopyaları ve uygulama ayarları saklanmaz",
    kk: "Дискіде орын жоқ немесе ол тек оқуға арналған. Құжаттарды ашуға болады, бірақ олардың сақтық көшірмелері мен қолданба баптаулары сақталмайды",
  },
  refused: {
    ru: "На дисках нет места, или они доступны только для чтения. Освободите место и откройте приложение снова",
    en: "The disks are full or read-only. Free up some space and open the application again.",
    tr: "Diskler dolu veya salt okunur. Yer açıp uygulamayı yeniden başlatın",
    kk: "Дискілерде орын жоқ немесе олар тек оқуға арналған. Орын босатып, қолданбаны қайта ашыңыз",
  },
  understood: { ru: "Понятно", en: "OK", tr: "Tamam", kk: "Түсінікті" },
});

/** Warns that the user's data can't be written. `limited` means that the application runs nevertheless. */
export function storageDialog(outcome: "limited" | "refused"): DialogEntry {
  // Without "as const", the type of role would widen from "CANCEL" to string.
  const buttons = [{ role: "CANCEL", text: t("understood") }] as const;
  return { severity: "WARNING", title: t("title"), description: t(outcome), buttons };
}

/*
 * Keeps the texts of the repair message in four languages and shows them in an error box.
 */
import { product } from "@zorvy/constants";
import { dialogs } from "@zorvy/desktop-shell";
import { createMessages } from "@zorvy/i18n";

/**
 * Each title needs the {application} placeholder under exactly this name, because
 * showRepairMessage passes the product name by it.
 */
const { t } = createMessages({
  repair_title: {
    ru: "{application} нужно установить заново",
    en: "{application} has to be reinstalled",
    tr: "{application} yeniden yüklenmeli",
    kk: "{application} қайта орнатылуы керек",
  },
  repair_description: {
    ru: "Обновление не завершилось, и приложение не запускается. Ваши документы не пострадали.",
    en: "An update wasn’t completed, and the application doesn’t start. Your documents are safe.",
    tr: "Güncelleme tamamlanmadı ve uygulama başlamıyor. Belgeleriniz güvende.",
    kk: "Жаңарту аяқталмады, сондықтан қолданба іске қосылмайды. Құжаттарыңыз сақтаулы.",
  },
});

/** Tells the user what to do if no version of the application can start. */
export async function showRepairMessage(): Promise<void> {
  // The description has no placeholder, so it takes no values. If the box can't be shown, the
  // caller gets the error.
  await dialogs.errorBox(t("repair_title", { application: product.productName }), t("repair_description"));
}

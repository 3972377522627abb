/*
 * Renders the dialog that `LockedService` opens once the app is deadlocked because of another
 * editor. That service loads this module lazily and opens the dialog with `closable: false`, so
 * the refresh button is the way out that the dialog itself offers.
 */
import { ModalFrame } from "@zorvy/design-system";
import { createMessages } from "@zorvy/i18n";
import { refreshPage } from "./refreshPage.ts";

/**
 * The keys are those that `t` takes below; a new message needs its text in the same four
 * languages.
 */
const { t } = createMessages({
  title: {
    ru: "Документ открыт в другом редакторе",
    en: "The document is open in another editor",
    tr: "Belge başka bir düzenleyicide açıldı",
    kk: "Құжат басқа редакторда ашылды",
  },
  description: {
    ru: "Здесь его больше нельзя изменять. Обновите страницу, чтобы продолжить в новом редакторе.",
    en: "It can no longer be changed here. Refresh the page to continue in the new editor.",
    tr: "Artık burada değiştirilemez. Yeni düzenleyicide devam etmek için sayfayı yenileyin.",
    kk: "Оны енді мұнда өзгертуге болмайды. Жаңа редакторда жалғастыру үшін бетті жаңартыңыз.",
  },
  refresh: { ru: "Обновить страницу", en: "Refresh page", tr: "Sayfayı yenile", kk: "Бетті жаңарту" },
});

/** Shown when the document was opened in another editor. That editor can only be reached by reloading the web page. */
export function EditorSwitchedDialog() {
  return (
    <ModalFrame
      title={t("title")}
      testId="editor-switched"
      buttons={[{ text: t("refresh"), view: "brand", onClick: () => void refreshPage() }]}
    >
      {t("description")}
    </ModalFrame>
  );
}

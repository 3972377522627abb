/*
 * Fills the page while no document is available, with either a spinner or an error and a button to
 * try again. Which one appears depends on `appStore.isDeadlocked` alone, and as an observer the
 * component switches when that changes.
 */
import { createMessages } from "@zorvy/i18n";
import { observer } from "@zorvy/signals/react";
import { appStore } from "./app/AppStore.ts";

const { t } = createMessages({
  opening: {
    ru: "Открываем документ…",
    en: "Opening the document…",
    tr: "Belge açılıyor…",
    kk: "Құжат ашылуда…",
  },
  failed: {
    ru: "Не удалось открыть документ",
    en: "The document could not be opened",
    tr: "Belge açılamadı",
    kk: "Құжатты ашу мүмкін болмады",
  },
  advice: {
    ru: "С файлом ничего не случилось. Попробуйте ещё раз или закройте окно и откройте файл заново.",
    en: "Nothing has happened to the file. Try again, or close the window and open the file anew.",
    tr: "Dosyaya bir şey olmadı. Yeniden deneyin veya pencereyi kapatıp dosyayı tekrar açın.",
    kk: "Файлға ештеңе болған жоқ. Қайталап көріңіз немесе терезені жауып, файлды қайта ашыңыз.",
  },
  retry: { ru: "Попробовать ещё раз", en: "Try again", tr: "Yeniden dene", kk: "Қайталап көру" },
});

/** What a page shows as long as it has no document, and when it can't get one. */
export const StartingScreen = observer(() => {
  // Everything short of a deadlock counts as still opening, and is announced politely through the
  // "status" role.
  if (!appStore.isDeadlocked) {
    return (
      <div className="zrv-starting-screen" role="status">
        <div className="zrv-starting-screen-spinner" />
        <p>{t("opening")}</p>
      </div>
    );
  }
  // The "alert" role makes screen readers announce the failure at once. Trying again reloads the
  // whole page, so no state of the failed attempt has to be reset here.
  return (
    <div className="zrv-starting-screen" role="alert" data-testid="error-screen">
      <h1>{t("failed")}</h1>
      <p>{t("advice")}</p>
      <button type="button" onClick={() => location.reload()}>
        {t("retry")}
      </button>
    </div>
  );
});

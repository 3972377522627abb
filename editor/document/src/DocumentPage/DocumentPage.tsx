/*
 * Chooses between the starting screen and the document's text, and puts a notice above the text
 * when saving has failed. As an observer, it renders again when the signals it reads change.
 */
import { appStore, desktopService, StartingScreen } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import { observer } from "@zorvy/signals/react";
import { fileStore } from "../FileStore/FileStore.ts";
import { DocumentText } from "./DocumentText.tsx";

const { t } = createMessages({
  save_failed: {
    ru: "Не удалось сохранить документ. Попробуйте ещё раз.",
    en: "The document could not be saved. Try again.",
    tr: "Belge kaydedilemedi. Yeniden deneyin.",
    kk: "Құжатты сақтау мүмкін болмады. Қайталап көріңіз.",
  },
});

/** The whole page of a text document. */
export const DocumentPage = observer(() => {
  const { document } = fileStore;
  // A deadlock hides a document that is already loaded too, and with it the notice about saving.
  if (!document || appStore.isDeadlocked) return <StartingScreen />;
  return (
    <main data-testid="document-editor">
      {desktopService.hasFailedToSave && (
        <p className="document-notice" role="alert">
          {t("save_failed")}
        </p>
      )}
      <DocumentText document={document} />
    </main>
  );
});

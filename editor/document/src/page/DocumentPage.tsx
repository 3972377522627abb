import { appStore, desktopService, exportService, StartingScreen } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import { observer } from "@zorvy/signals/react";
import { documentView } from "../view/DocumentView.ts";
import { Pages } from "./Pages.tsx";
import { StatusBar } from "./StatusBar.tsx";

const { t } = createMessages({
  save_failed: {
    ru: "Не удалось сохранить документ. Попробуйте ещё раз.",
    en: "The document could not be saved. Try again.",
    tr: "Belge kaydedilemedi. Yeniden deneyin.",
    kk: "Құжатты сақтау мүмкін болмады. Қайталап көріңіз.",
  },
  downloadFailed: {
    ru: "Не удалось скачать файл",
    en: "Couldn't download file",
    tr: "Dosya indirilemedi",
    kk: "Файлды жүктеп алу сәтсіз аяқталды",
  },
  tryAgain: { ru: "Попробуйте ещё раз", en: "Try again", tr: "Lütfen tekrar deneyin", kk: "Қайталап көріңіз" },
  layout_failed: {
    ru: "Не удалось показать документ целиком. В файле всё осталось на месте.",
    en: "Not all of the document can be shown. Its file still has everything.",
    tr: "Belgenin tamamı gösterilemiyor. Dosyada her şey yerinde.",
    kk: "Құжатты толық көрсету мүмкін болмады. Файлда бәрі сақталған.",
  },
});

/** The whole page of a text document. */
export const DocumentPage = observer(() => {
  const { pages, builder } = documentView;
  if (!pages || appStore.isDeadlocked) return <StartingScreen />;
  return (
    <main className="zrv-editor" data-testid="document-editor">
      {desktopService.hasFailedToSave && <Notice text={t("save_failed")} />}
      {exportService.hasFailed && <Notice text={`${t("downloadFailed")}. ${t("tryAgain")}.`} />}
      {builder?.state === "failed" && <Notice text={t("layout_failed")} />}
      <Pages view={pages} />
      <StatusBar />
    </main>
  );
});

function Notice({ text }: { text: string }) {
  return (
    <p className="zrv-notice" role="alert">
      {text}
    </p>
  );
}

/*
 * Renders the alert for a document whose layout stopped early, with its text in four languages. It
 * has no condition itself; `pagesFeature` shows it while the builder's state is `failed`.
 */
import { AlertView } from "@zorvy/editor-shared/controls";
import { createMessages } from "@zorvy/i18n";

const { t } = createMessages({
  layout_failed: {
    ru: "Не удалось показать документ целиком. В файле всё осталось на месте.",
    en: "Not all of the document can be shown. Its file still has everything.",
    tr: "Belgenin tamamı gösterilemiyor. Dosyada her şey yerinde.",
    kk: "Құжатты толық көрсету мүмкін болмады. Файлда бәрі сақталған.",
  },
});

/** Shown when layout failed before the end of the document. */
export function LayoutFailure() {
  return <AlertView tone="danger" subtitle={t("layout_failed")} testId="layout-failure" />;
}

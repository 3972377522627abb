import { createMessages } from "@zorvy/i18n";
import { AlertView } from "../controls/AlertView.tsx";
import { desktopActions } from "../desktop/DesktopActions.ts";
import { t as fileText } from "../desktop/messages.ts";

const { t } = createMessages({
  title: { ru: "Только для чтения.", en: "Read-only.", tr: "Salt okunur.", kk: "Тек оқуға арналған." },
  save_as: { ru: "Сохранить как…", en: "Save as…", tr: "Farklı kaydet…", kk: "Басқаша сақтау…" },
});

/** A banner for a file that can't be written, with a button for saving a copy. */
export function ReadOnlyBanner() {
  return (
    <AlertView
      tone="warning"
      title={t("title")}
      subtitle={fileText("no_write_access")}
      actions={[{ text: t("save_as"), onClick: () => desktopActions.saveAs() }]}
      closable
      testId="read-only"
    />
  );
}

import { toastStore } from "@zorvy/design-system/core";
import { createMessages } from "@zorvy/i18n";
import { documentHost } from "../host/DocumentHost.ts";

const { t } = createMessages({
  forbidden: {
    ru: "Копирование из этого документа запрещено",
    en: "Copying from this document isn’t allowed",
    tr: "Bu belgeden kopyalamaya izin verilmiyor",
    kk: "Бұл құжаттан көшіруге тыйым салынған",
  },
});

/** Whether the user may copy content of the document. If not, shows a notice. */
export function ensureCopyAllowed(): boolean {
  if (documentHost.isCopyAllowed) return true;
  toastStore.create({ id: "copy-forbidden", feedback: "warning", title: t("forbidden") });
  return false;
}

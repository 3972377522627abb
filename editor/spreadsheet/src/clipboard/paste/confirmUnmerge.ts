import { lazyComponent, openDialog } from "@zorvy/editor-shared";
import { sleep } from "@zorvy/utils";
import { t } from "../messages.ts";

const ConfirmModal = lazyComponent(() => import("../../dialogs/ConfirmModal.tsx"), "ConfirmModal");

/** Asks whether a paste, or a drag to another place, may take merged cells apart. */
export function confirmUnmerge({ isDrag = false } = {}): Promise<boolean> {
  return new Promise((resolve) => {
    const props = {
      title: t("unmerge"),
      submitText: t(isDrag ? "move" : "paste"),
      cancelText: t("cancel"),
      testId: isDrag ? "drag-rows-columns-unmerge-confirmation-modal" : "paste-cells-unmerge-modal",
      children: t("unmerge_message"),
      onSubmit: () => resolve(true),
    };
    // It also hides when the user agrees, a moment before it says so.
    void openDialog(ConfirmModal, props, { onHide: () => void sleep(0).then(() => resolve(false)) });
  });
}

import { actionTable } from "@zorvy/editor-shared";
import { sleep } from "@zorvy/utils";
import { confirmAction } from "../../dialogs/confirmAction.ts";
import { t } from "../messages.ts";

/** Asks for confirmation that a paste, or a drag to another place, may split merged ranges. */
export function confirmUnmerge({ isDrag = false } = {}): Promise<boolean> {
  const name = `Unmerge${isDrag ? "Move" : "Paste"}`;
  return new Promise((resolve) => {
    const props = {
      title: t("unmerge"),
      submitText: t(isDrag ? "move" : "paste"),
      cancelText: t("cancel"),
      testId: isDrag ? "drag-rows-columns-unmerge-confirmation-modal" : "paste-cells-unmerge-modal",
      children: t("unmerge_message"),
      onSubmit() {
        actionTable.count(`Confirm${name}`, "Popup");
        resolve(true);
      },
      onCancel: () => actionTable.count(`Cancel${name}`, "Popup"),
    };
    // `onHide` is also called when the user confirms, just before `onSubmit`.
    void confirmAction(props, { onHide: () => void sleep(0).then(() => resolve(false)) });
  });
}

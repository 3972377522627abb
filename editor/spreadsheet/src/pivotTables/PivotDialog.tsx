/*
 * Shows what can't be done with pivot tables and, if allowed, a checkbox that stops the notice for
 * this file. The choice is saved as soon as the box is changed, not when the dialog is closed.
 */
import { Checkbox, ModalFrame, modalStore, Typography } from "@zorvy/design-system";
import { actionTable, userSettingsStore } from "@zorvy/editor-shared";
import { useEffect, useState } from "react";
import { t } from "./messages.ts";

/**
 * Explains the limitations of pivot tables. With `canHide`, the user can prevent the dialog from opening again for this
 * file.
 */
export function PivotDialog({ canHide = false }: { canHide?: boolean }) {
  const [isHidden, setHidden] = useState(false);
  // The empty list of dependencies keeps a change of the checkbox from counting as another
  // opening.
  useEffect(() => actionTable.count("OpenReadonlyPivotModal", "Popup", { caller: "App_action" }), []);
  const setHiddenForGood = (hide: boolean) => {
    setHidden(hide);
    // Saved as the text "true" or "false"; `pivotNotice` compares it with "true".
    void userSettingsStore.updateResourceSetting("hideReadOnlyModal", `${hide}`);
  };
  return (
    <ModalFrame
      title={t("title")}
      testId="pivot-dialog"
      buttons={[
        { text: t("understood"), testId: "modal-button-submit", view: "brand", onClick: modalStore.closeModal },
      ]}
    >
      <Typography>{t("content")}</Typography>
      {canHide && (
        <Checkbox label={t("hide")} testId="hide-pivot-notice" isSelected={isHidden} onChange={setHiddenForGood} />
      )}
    </ModalFrame>
  );
}

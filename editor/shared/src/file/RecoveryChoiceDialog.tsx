/*
 * Renders the question about a recovery copy entirely from the recovery store and sends the answer
 * back to it. The dialog has no state of its own: the store decides when it is visible, pending or
 * failed.
 */
import { Alert, Modal, ModalFrame, Typography } from "@zorvy/design-system";
import { formatDateTime } from "@zorvy/i18n";
import { observer } from "@zorvy/signals/react";
import { fileRecoveryChoiceStore as store } from "../recovery/FileRecoveryChoiceStore.ts";
import { t } from "./recoveryMessages.ts";

/** Asks whether to go on with the recovery copy or without it. Enter gives the answer that loses nothing. */
export const RecoveryChoiceDialog = observer(() => {
  // Read within the observer, so that a change of these values renders the dialog again.
  const { document, choiceVisible, choiceState } = store;
  if (!document || !choiceVisible) return null;
  // Also the key of the texts: "keep_file" labels the button, and "keep_file_warning" is the
  // paragraph below.
  const decline = document.hasFile ? "keep_file" : "start_over";
  // Blocks both buttons while an answer is being processed; after a failure they work again.
  const isDisabled = choiceState === "pending";
  const buttons = [
    { text: t(decline), isDisabled, testId: "recovery-saved", onClick: () => store.resolveRecoveryChoice("saved") },
    {
      text: t("open_copy"),
      view: "brand",
      isDisabled,
      testId: "recovery-restore",
      onClick: () => store.resolveRecoveryChoice("restore"),
    },
  ] as const;
  return (
    <Modal size="md" onClose={store.closeChoice}>
      <ModalFrame title={t("choice_title")} buttons={buttons} testId="recovery-choice">
        <Typography as="p">{t("choice", { copiedAt: formatDateTime(document.createdAt) })}</Typography>
        <Typography as="p">{t(`${decline}_warning`)}</Typography>
        {choiceState === "failed" && <Alert tone="danger" subtitle={t("choice_failed")} />}
      </ModalFrame>
    </Modal>
  );
});

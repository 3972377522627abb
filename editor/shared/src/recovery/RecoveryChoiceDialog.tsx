import { Alert, Modal, type ModalButton, ModalFrame, Typography } from "@zorvy/design-system";
import type { RecoveryChoice } from "@zorvy/desktop-ipc";
import { observer } from "@zorvy/signals/react";
import { TypedTextField } from "../controls/TypedTextField.tsx";
import { fileRecoveryChoiceStore as store } from "./FileRecoveryChoiceStore.ts";
import { formatVersionTimes, t } from "./messages.ts";

/**
 * The dialog for choosing between the recovery copy and the saved file. It can open while the user is typing, so a text
 * field has the focus and keeps the text for the document. Enter opens the copy. It can only be deleted by pressing its
 * button.
 */
export const RecoveryChoiceDialog = observer(() => {
  const { document, choiceVisible, choiceState } = store;
  if (!document || !choiceVisible) return null;
  const decline = document.hasFile ? "keep_file" : "start_over";
  const isDisabled = choiceState === "pending";
  const choose = (choice: RecoveryChoice, text: string, view?: ModalButton["view"]): ModalButton => ({
    text,
    view,
    isDisabled,
    testId: `recovery-${choice}`,
    onClick: () => store.resolveRecoveryChoice(choice),
  });
  const buttons = [choose("saved", t(decline)), choose("restore", t("open_copy"), "brand")];
  const datedChoice = document.isFileChanged ? "choice_changed" : "choice";
  const choice = document.savedAt ? datedChoice : "choice_without_file";
  return (
    <Modal size="md" onClose={store.closeChoice}>
      <ModalFrame title={t("choice_title")} buttons={buttons} testId="recovery-choice">
        <Typography as="p">{t(choice, formatVersionTimes(document))}</Typography>
        <Typography as="p">{t(`${decline}_warning`)}</Typography>
        <TypedTextField
          label={t("typed")}
          value={store.typed}
          canConfirmAtOnce
          onChange={(text) => (store.typed = text)}
          onConfirm={() => void store.resolveRecoveryChoice("restore")}
        />
        {choiceState === "failed" && <Alert tone="danger" subtitle={t("choice_failed")} />}
      </ModalFrame>
    </Modal>
  );
});

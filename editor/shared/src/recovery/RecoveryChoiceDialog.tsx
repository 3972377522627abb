import { Alert, Modal, type ModalButton, ModalFrame, Typography } from "@zorvy/design-system";
import type { RecoveryChoice } from "@zorvy/desktop-ipc";
import { observer } from "@zorvy/signals/react";
import { KeptText } from "../controls/KeptText.tsx";
import { fileRecoveryChoiceStore as store } from "./FileRecoveryChoiceStore.ts";
import { t, versionTimes } from "./messages.ts";

/**
 * Asks whether to go on with the recovery copy or without it. What is newer stands last. The question may come up while
 * the user is typing, so its keyboard is in a field that keeps the text for the document, and no key answers it before
 * the user goes on to a button.
 */
export const RecoveryChoiceDialog = observer(() => {
  const { document, choiceVisible, choiceState, latest } = store;
  if (!document || !choiceVisible) return null;
  const decline = document.hasFile ? "keep_file" : "start_over";
  const isDisabled = choiceState === "pending";
  const choose = (choice: RecoveryChoice, text: string): ModalButton => ({
    text,
    isDisabled,
    testId: `recovery-${choice}`,
    onClick: () => store.resolveRecoveryChoice(choice),
  });
  const buttons = [choose("saved", t(decline)), choose("restore", t("open_copy"))];
  if (latest === "file") buttons.reverse();
  buttons[1]!.view = "brand";
  const choice = latest === "file" ? "choice_outdated" : document.savedAt ? "choice" : "choice_without_file";
  return (
    <Modal size="md" onClose={store.closeChoice}>
      <ModalFrame title={t("choice_title")} buttons={buttons} testId="recovery-choice">
        <Typography as="p">{t(choice, versionTimes(document))}</Typography>
        <Typography as="p">{t(`${decline}_warning`)}</Typography>
        <KeptText
          label={t("typed")}
          value={store.typed}
          isUnexpected={!store.isChoiceExpected}
          onChange={(text) => (store.typed = text)}
          // No key deletes a copy, unless the user goes to that button.
          onAnswer={() => latest === "copy" && void store.resolveRecoveryChoice("restore")}
        />
        {choiceState === "failed" && <Alert tone="danger" subtitle={t("choice_failed")} />}
      </ModalFrame>
    </Modal>
  );
});

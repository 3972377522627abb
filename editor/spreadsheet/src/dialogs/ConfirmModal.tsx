/*
 * Shows a question with two buttons, and a field that holds whatever the user types while the
 * dialog is open. Both buttons, the frame's own closing and the confirmation in the field go
 * through `close`, which closes the modal and then runs the callback for that answer. The typed
 * text isn't part of the answer: it is handed to `showUninsertedText` once the component unmounts.
 */
import { ModalFrame, modalStore, Typography } from "@zorvy/design-system";
import { showUninsertedText } from "@zorvy/editor-shared";
import { TypedTextField } from "@zorvy/editor-shared/controls";
import { createMessages } from "@zorvy/i18n";
import { observer } from "@zorvy/signals/react";
import { useEffect, useEffectEvent, useState } from "react";

const { t } = createMessages({
  typed: {
    ru: "Вы напечатали это. После ответа текст можно будет скопировать",
    en: "This is what you typed. You can copy it after your answer",
    tr: "Bunu yazdınız. Yanıtınızdan sonra kopyalayabilirsiniz",
    kk: "Сіз мұны тердіңіз. Жауап бергеннен кейін көшіріп ала аласыз",
  },
});

export interface ConfirmModalProps {
  title: string;
  submitText: string;
  cancelText: string;
  testId?: string;
  /** The text of the dialog. A function may return different text while the dialog is open. */
  children: string | (() => string);
  onSubmit(): void;
  onCancel?(): void;
}

/** Asks for confirmation. Closing the dialog cancels. */
export const ConfirmModal = observer(function ConfirmModal({
  title,
  submitText,
  cancelText,
  testId,
  children,
  onSubmit,
  onCancel,
}: ConfirmModalProps) {
  const [typed, setTyped] = useState("");
  // An effect event reads the latest `typed`, although the effect that calls it is set up only
  // once.
  const offerTyped = useEffectEvent(() => {
    if (typed.trim()) showUninsertedText(typed);
  });
  // The cleanup also covers a dialog that is closed from outside. With `typed` as a dependency, it
  // would run after every keystroke.
  useEffect(() => () => offerTyped(), []);
  // The modal is closed first, so that a dialog opened by `then` isn't closed in its place.
  const close = (then?: () => void) => () => {
    modalStore.closeModal();
    then?.();
  };
  return (
    <ModalFrame
      title={title}
      testId={testId}
      onClose={close(onCancel)}
      buttons={[
        { text: cancelText, testId: "modal-button-cancel", onClick: close(onCancel) },
        { text: submitText, testId: "modal-button-submit", view: "brand", onClick: close(onSubmit) },
      ]}
    >
      <Typography>{typeof children === "string" ? children : children()}</Typography>
      <TypedTextField label={t("typed")} value={typed} onChange={setTyped} onConfirm={close(onSubmit)} />
    </ModalFrame>
  );
});

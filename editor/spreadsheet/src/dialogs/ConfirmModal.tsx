import { ModalFrame, modalStore, Typography } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";

export interface ConfirmModalProps {
  title: string;
  submitText: string;
  cancelText: string;
  testId?: string;
  /** The question, which may change while it is shown. */
  children: string | (() => string);
  onSubmit(): void;
  onCancel?(): void;
}

/** Asks whether to go on. Closing it means no. */
export const ConfirmModal = observer(function ConfirmModal({
  title,
  submitText,
  cancelText,
  testId,
  children,
  onSubmit,
  onCancel,
}: ConfirmModalProps) {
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
    </ModalFrame>
  );
});

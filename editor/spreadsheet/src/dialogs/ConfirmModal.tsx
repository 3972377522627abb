import { ModalFrame, modalStore, Typography } from "@zorvy/design-system";
import type { ReactNode } from "react";

export interface ConfirmModalProps {
  title: string;
  submitText: string;
  cancelText: string;
  testId?: string;
  children: ReactNode;
  onSubmit(): void;
  onCancel?(): void;
}

/** Asks whether to go on. Closing it means no. */
export function ConfirmModal({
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
      <Typography>{children}</Typography>
    </ModalFrame>
  );
}

import { Alert, ModalFrame, modalStore } from "@zorvy/design-system";
import type { ComponentProps } from "react";
import { ConfirmationQuestion, t } from "./messages.tsx";

export interface ConfirmationProps extends ComponentProps<typeof ConfirmationQuestion> {
  title: string;
  isBusy: boolean;
  failure: string | undefined;
  onConfirm(): void;
}

/**
 * Asks for confirmation before something is removed. Enter only confirms actions that don't delete files, because users
 * often press it without reading.
 */
export function Confirmation({ title, about, name, isBusy, failure, onConfirm }: ConfirmationProps) {
  const view = about === "remove" ? "brand" : "danger";
  const buttons = [
    { text: t("cancel"), onClick: modalStore.closeModal },
    { text: t(about), view, isDisabled: isBusy, testId: "confirm", onClick: onConfirm },
  ] as const;
  return (
    <ModalFrame title={title} buttons={buttons}>
      <ConfirmationQuestion about={about} name={name} />
      {failure && <Alert tone="danger" subtitle={failure} />}
    </ModalFrame>
  );
}

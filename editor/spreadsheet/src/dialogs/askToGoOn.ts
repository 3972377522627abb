import { modalStore } from "@zorvy/design-system/core";
import { busyUser, lazyComponent, openDialog } from "@zorvy/editor-shared";
import { when } from "@zorvy/signals";
import type { ConfirmModalProps } from "./ConfirmModal.tsx";

const ConfirmModal = lazyComponent(() => import("./ConfirmModal.tsx"), "ConfirmModal");

interface QuestionOptions {
  onHide?(): void;
  /** For a question about something that is found again wherever others move it. It closes once that is gone. */
  isGone?(): boolean;
}

/** Asks whether to go on. A question about some cells keeps the edits of others waiting, so that these stay in their place. */
export async function askToGoOn(props: ConfirmModalProps, { onHide, isGone }: QuestionOptions = {}): Promise<void> {
  const finish = isGone ? when(isGone, modalStore.closeModal) : busyUser.begin();
  const end = () => {
    finish();
    onHide?.();
  };
  await openDialog(ConfirmModal, props, { onHide: end }).catch((error) => {
    finish();
    throw error;
  });
}

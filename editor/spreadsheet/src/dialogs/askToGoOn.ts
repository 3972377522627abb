import { busyUser, lazyComponent, openDialog } from "@zorvy/editor-shared";
import type { ConfirmModalProps } from "./ConfirmModal.tsx";

const ConfirmModal = lazyComponent(() => import("./ConfirmModal.tsx"), "ConfirmModal");

/** Asks whether to go on. What the question is about stays in its place until it is answered. */
export async function askToGoOn(props: ConfirmModalProps, onHide?: () => void): Promise<void> {
  const finish = busyUser.begin();
  const end = () => {
    finish();
    onHide?.();
  };
  await openDialog(ConfirmModal, props, { onHide: end }).catch((error) => {
    finish();
    throw error;
  });
}

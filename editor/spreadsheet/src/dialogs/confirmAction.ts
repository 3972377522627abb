import { layerStack, modalStore } from "@zorvy/design-system/core";
import { lazyComponent, openDialog } from "@zorvy/editor-shared";
import { movesCells } from "@zorvy/instructions";
import { when } from "@zorvy/signals";
import { onlyMovesCells } from "../editing/cellsAfterChange.ts";
import { remoteEdits } from "../editing/RemoteEdits.ts";
import type { ConfirmModalProps } from "./ConfirmModal.tsx";

const ConfirmModal = lazyComponent(() => import("./ConfirmModal.tsx"), "ConfirmModal");

interface QuestionOptions {
  onHide?(): void;
  /**
   * Whether the object of the confirmation no longer exists. Set it if that object is found again after edits have
   * moved it; the dialog then closes only when this returns true.
   */
  isGone?(): boolean;
}

/**
 * Asks for confirmation. By default, the dialog closes when another user's edit moves cells, because the answer could
 * then apply to the wrong cells.
 */
export async function confirmAction(props: ConfirmModalProps, { onHide, isGone }: QuestionOptions = {}): Promise<void> {
  const finish = isGone ? when(isGone, modalStore.closeModal) : closeWhenCellsMove();
  const end = () => {
    finish();
    onHide?.();
  };
  await openDialog(ConfirmModal, props, { onHide: end }).catch((error) => {
    finish();
    throw error;
  });
}

function closeWhenCellsMove(): () => void {
  const endWaiting = layerStack.requireSelection();
  const stop = remoteEdits.changed(({ steps }) => {
    if (!steps.some((step) => movesCells(step) || onlyMovesCells(step))) return;
    modalStore.closeModal();
    remoteEdits.targetLost.fire("");
  });
  return () => {
    endWaiting();
    stop();
  };
}

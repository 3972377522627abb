import { layerStack, modalStore } from "@zorvy/design-system/core";
import { lazyComponent, openDialog } from "@zorvy/editor-shared";
import { movesCells } from "@zorvy/instructions";
import { when } from "@zorvy/signals";
import { rearranges } from "../editing/cellsAfter.ts";
import { othersEdits } from "../editing/OthersEdits.ts";
import type { ConfirmModalProps } from "./ConfirmModal.tsx";

const ConfirmModal = lazyComponent(() => import("./ConfirmModal.tsx"), "ConfirmModal");

interface QuestionOptions {
  onHide?(): void;
  /**
   * For a question about something that is found again wherever an edit moves it. The question closes once that is
   * gone.
   */
  isGone?(): boolean;
}

/**
 * Asks whether to go on. A question about some cells closes when an edit of another user moves any, as the answer could
 * be meant for other cells.
 */
export async function askToGoOn(props: ConfirmModalProps, { onHide, isGone }: QuestionOptions = {}): Promise<void> {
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
  const stop = othersEdits.changed(({ steps }) => {
    if (!steps.some((step) => movesCells(step) || rearranges(step))) return;
    modalStore.closeModal();
    othersEdits.lostStep.fire("");
  });
  return () => {
    endWaiting();
    stop();
  };
}

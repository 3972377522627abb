import { layerStack, modalStore } from "@zorvy/design-system/core";
import { lazyComponent, openDialog } from "@zorvy/editor-shared";
import { type EditInstruction, movesCells, SheetOp } from "@zorvy/instructions";
import { when } from "@zorvy/signals";
import { commandManager } from "../editing/CommandManager.ts";
import { stepsOf } from "../editing/cellsAfter.ts";
import type { ConfirmModalProps } from "./ConfirmModal.tsx";

const ConfirmModal = lazyComponent(() => import("./ConfirmModal.tsx"), "ConfirmModal");

interface QuestionOptions {
  onHide?(): void;
  /** For a question about something that is found again wherever others move it. It closes once that is gone. */
  isGone?(): boolean;
}

/** Asks whether to go on. A question about some cells closes when others move any, as the answer could be meant for other ones. */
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

/** Whether other cells may stand in a place after a step: it has moved cells, sorted them, or cut them out. */
function leavesOtherCells(step: EditInstruction): boolean {
  if (step.t !== SheetOp.UpdateCells) return movesCells(step);
  return Boolean(step.movedRows ?? step.cutOptions ?? step.cutBack);
}

function closeWhenCellsMove(): () => void {
  const endWaiting = layerStack.countOnPlace();
  const stop = commandManager.emitter.subscribe("afterModelChange", (change) => {
    if (change.origin !== "remote" || !stepsOf(change).some(leavesOtherCells)) return;
    modalStore.closeModal();
    commandManager.emitter.emit("lostStep", { thing: "cells", act: "changed" });
  });
  return () => {
    endWaiting();
    stop();
  };
}

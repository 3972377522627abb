// @vitest-environment happy-dom
import { modalStore } from "@zorvy/design-system/core";
import { AppLoadingState, appStore } from "@zorvy/editor-shared";
import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import { ShiftAxis } from "@zorvy/ranges";
import { service, when } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterEach, expect, it, vi } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { askToGoOn } from "./askToGoOn.ts";

afterEach(() => service.destroy());

it("a question about some cells stays while others write, and closes with a notice when they move cells", async () => {
  commandManager.load(await openWorkbook({ sheets: { A: "<sheetData/>" } }));
  appStore.appLoadingState = AppLoadingState.Complete;
  const [onSubmit, onLoss] = [vi.fn(), vi.fn()];
  commandManager.emitter.on("lostStep", onLoss);
  // The component is loaded by a dynamic import, so the test waits for the modal below instead of
  // expecting it at once.
  void askToGoOn({ title: "Merge", submitText: "Yes", cancelText: "No", children: "Merge?", onSubmit });
  await when(() => modalStore.showModal);
  // Applies a step and returns whether the dialog is still open, with the number of notices since
  // the start of the test.
  const receive = (step: EditInstruction) => {
    commandManager.receive({ bundle: [step] });
    return [modalStore.showModal, onLoss.mock.calls.length];
  };
  // An update without rows moves no cells, so the question stays and there is no notice.
  expect(receive({ t: SheetOp.UpdateCells, path: [0, 0, 0, 0, 0], rows: [] })).toEqual([true, 0]);
  const insertion = { t: SheetOp.InsertCells, path: [0, 0, -1, 0, -1], md: ShiftAxis.Y } as const;
  expect(receive(insertion)).toEqual([false, 1]);
  // The count stays at 1, because the question that has closed no longer reacts to steps.
  expect(receive(insertion)).toEqual([false, 1]);
});

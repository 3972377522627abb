// @vitest-environment happy-dom
import { modalStore } from "@zorvy/design-system/core";
import { AppLoadingState, appStore } from "@zorvy/editor-shared";
import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import { ShiftAxis } from "@zorvy/ranges";
import { service, when } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterEach, expect, it, vi } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { remoteEdits } from "../editing/RemoteEdits.ts";
import { receiveRemoteEdit } from "../testing/receiveRemoteEdit.ts";
import { confirmAction } from "./confirmAction.ts";

afterEach(() => service.destroy());

/**
 * A path is the index of the sheet, then the first row and column and the last row and column, all
 * counted from 0. So `[0, 1, 0, 1, 0]` is just A2.
 */
const [a1, a2] = [
  [0, 0, 0, 0, 0],
  [0, 1, 0, 1, 0],
] as const;

// Three kinds of steps that move cells. Sorting and cutting have the same type as plain writing,
// `UpdateCells`, and differ only by `movedRows` (here rows 0 and 1 change places) or `cutOptions`
// (here A1 goes to A2), so a check of the type alone would miss them.
it.each<[string, EditInstruction]>([
  ["insert rows", { t: SheetOp.InsertCells, path: [0, 0, -1, 0, -1], md: ShiftAxis.Y }],
  [
    "sort",
    {
      t: SheetOp.UpdateCells,
      path: [0, 0, 0, 1, 0],
      rows: [],
      movedRows: [
        [0, 1],
        [1, 0],
      ],
    },
  ],
  ["cut cells", { t: SheetOp.UpdateCells, path: a2, rows: [], cutOptions: { srcPath: a1, dstPath: a2 } }],
])(
  "a confirmation that concerns cells stays open while other users write, and closes with a notice when they %s",
  async (_, step) => {
    commandManager.load(await openWorkbook({ sheets: { A: "<sheetData/>" } }));
    appStore.appLoadingState = AppLoadingState.Complete;
    const [onSubmit, onLoss] = [vi.fn(), vi.fn()];
    remoteEdits.targetLost(onLoss);
    void confirmAction({ title: "Merge", submitText: "Yes", cancelText: "No", children: "Merge?", onSubmit });
    await when(() => modalStore.showModal);
    // Returns whether the dialog is open after the edit, and how many notices there have been in
    // total.
    const lossesAfter = (received: EditInstruction) => {
      receiveRemoteEdit(received);
      return [modalStore.showModal, onLoss.mock.calls.length];
    };
    expect(lossesAfter({ t: SheetOp.UpdateCells, path: a1, rows: [] })).toEqual([true, 0]);
    expect(lossesAfter(step)).toEqual([false, 1]);
    // Repeating the step adds no second notice, since closing the dialog ends its subscription.
    expect(lossesAfter(step)).toEqual([false, 1]);
  },
);

/*
 * Prints the cells of the current selection on request, either through a console call or through
 * the button in the plugin's settings, both of which run the same function. The selection is first
 * reduced to one rectangle, whose size is checked before its cells are collected, so too large a
 * selection costs no more than a message.
 */
import { Button } from "@zorvy/design-system";
import { appStore } from "@zorvy/editor-shared";
import { boundingRange } from "@zorvy/ranges";
import { commandManager, selectionStore, sheetsStore } from "@zorvy/spreadsheet-editor/shared";
import { definePlugin } from "../../host/Plugin.ts";
import { ActionRow } from "../../tasks/ActionRow.tsx";
import { collectCellRecords } from "./collectCellRecords.ts";

const LIMIT = 1000;

/** Logs the content and styles of the selected cells to the console. */
function logCells(): void {
  const range = boundingRange(selectionStore.selections)!;
  const [top, left, bottom, right] = range;
  // Both ends are inclusive, hence the `+ 1`: rows 2 to 4 and columns 1 to 2 give 3 * 2 = 6 cells.
  const count = (bottom - top + 1) * (right - left + 1);
  if (count > LIMIT) {
    console.info(
      `[devtools] Log Selected Cells: ${count} cells selected, limit is ${LIMIT} — nothing logged. Select a smaller range.`,
    );
    return;
  }
  const records = collectCellRecords(commandManager.model, sheetsStore.activeSheetIndex, range);
  if (Object.keys(records).length) console.log(records);
}

export const logSelectedCellsPlugin = definePlugin({
  id: "core.logSelectedCells",
  meta: {
    title: "Log Selected Cells",
    description: "Выделенные ячейки и их стили в консоли: `devtools.logSelectedCells()`.",
    order: 215,
  },
  init({ expose, addSettings }) {
    expose("logSelectedCells", logCells);
    addSettings(() => (
      <ActionRow>
        <Button isDisabled={!appStore.isDocumentLoaded} onClick={logCells}>
          Log cells
        </Button>
      </ActionRow>
    ));
  },
});

import { TestApiRequest } from "@zorvy/constants";
import { documentFocus, type TestApi } from "@zorvy/editor-shared";
import { type Collaborator, getRangeRect } from "@zorvy/grid";
import { getLocale } from "@zorvy/i18n";
import type { CellPath } from "@zorvy/ranges";
import { displayedTextAt } from "@zorvy/sheet-operations";
import { collaboratorsStore } from "./collaborators/CollaboratorsStore.ts";
import { commandManager } from "./editing/CommandManager.ts";
import { gridDataStore } from "./grid/GridDataStore.ts";
import { panesStore } from "./grid/PanesStore.ts";
import { scrollStore } from "./grid/ScrollStore.ts";
import { sheetsStore } from "./sheets/SheetsStore.ts";

interface Call {
  method: "applyInstructions" | "receive";
  parameters: [any, any];
}

/** Lets a test change the workbook and look into it. */
export const testApi: TestApi = {
  handlers: {
    [TestApiRequest.InitDebugService]: () => {},
    [TestApiRequest.WorkbookCommand]: ({ method, parameters }: Call) => commandManager[method](...parameters),
    [TestApiRequest.WorkbookGetCell]: ([sheet, row, col]: CellPath) =>
      commandManager.model.worksheet[sheet]?.sheetData.cell(row, col),
    [TestApiRequest.WorkbookFindCell]: ([row, col]: [number, number]) => {
      const { x, y, width, height } = getRangeRect([row, col, row, col], gridDataStore.geometry);
      const pane = panesStore.getPaneByPath([row, col])!;
      const corner = documentFocus.pane!.getBoundingClientRect();
      const { zoom } = scrollStore;
      return {
        x: corner.x + pane.x + (x - pane.origin.x) * zoom,
        y: corner.y + pane.y + (y - pane.origin.y) * zoom,
        width: width * zoom,
        height: height * zoom,
        text: displayedTextAt(commandManager.model, [sheetsStore.activeSheetIndex, row, col], getLocale()),
      };
    },
    [TestApiRequest.WorkbookSetCollaborators]: (users: Collaborator[]) => collaboratorsStore.setUsers(users),
  },
};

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
    [TestApiRequest.WorkbookDescribe]: () => {
      const { worksheet, workbook, styleSheet } = commandManager.model;
      const sheets = worksheet.map((sheet, index) => [`sheet ${index + 1}`, sheet]);
      return Object.fromEntries(
        [...sheets, ["workbook", workbook], ["styles", styleSheet]].map(([name, part]) => [name, hashOf(part)]),
      );
    },
    [TestApiRequest.WorkbookSetCollaborators]: (users: Collaborator[]) => collaboratorsStore.setUsers(users),
  },
};

function hashOf(part: unknown): number {
  // A node knows the one above it.
  const text = JSON.stringify(part, (name, value) => (name === "parent_" ? undefined : value)) ?? "";
  let hash = 0;
  for (let at = 0; at < text.length; at++) hash = (Math.imul(hash, 31) + text.charCodeAt(at)) | 0;
  return hash;
}

import { TestApiRequest } from "@zorvy/constants";
import type { TestApi } from "@zorvy/editor-shared";
import type { Collaborator } from "@zorvy/grid";
import type { CellPath } from "@zorvy/ranges";
import { collaboratorsStore } from "./collaborators/CollaboratorsStore.ts";
import { commandManager } from "./editing/CommandManager.ts";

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
    [TestApiRequest.WorkbookSetCollaborators]: (users: Collaborator[]) => collaboratorsStore.setUsers(users),
  },
};

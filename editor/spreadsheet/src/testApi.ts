/*
 * Lets tests drive the editor and read its state through handlers keyed by request. The handlers
 * act on shared stores, so a command changes the workbook that later requests see. A cell can be
 * read from the model or located on the screen. The whole model can also be reduced to one hash
 * per field, so that a test can compare two states, such as those before an edit and after its
 * undo, without exchanging the contents.
 */
import { TestApiRequest } from "@zorvy/constants";
import { documentFocus, type TestApi } from "@zorvy/editor-shared";
import { type Collaborator, getRangeRect } from "@zorvy/grid";
import { getLocale } from "@zorvy/i18n";
import { type CellPath, fromA1Text, RangeIndex } from "@zorvy/ranges";
import { displayedTextAt, findArrayFormulas } from "@zorvy/sheet-operations";
import { isPlainObject } from "@zorvy/utils";
import { collaboratorsStore } from "./collaborators/CollaboratorsStore.ts";
import { commandManager } from "./editing/CommandManager.ts";
import { gridDataStore } from "./grid/GridDataStore.ts";
import { panesStore } from "./grid/PanesStore.ts";
import { scrollStore } from "./grid/ScrollStore.ts";
import { sheetsStore } from "./sheets/SheetsStore.ts";

interface Call {
  method: "applyInstructions";
  parameters: [any, any?];
}

/** The requests with which tests change and inspect the workbook. */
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
      // Distances within a pane grow with the zoom, but the position of the pane doesn't. With a
      // corner at 100, the pane at 40, its origin at 150, a cell at 200 and zoom 2, x is 100 + 40
      // + 50 * 2 = 240.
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
      const { model } = commandManager;
      const parts = { workbook: model.workbook, styleSheet: model.styleSheet, ...model.worksheet };
      return Object.fromEntries(
        Object.entries(parts).flatMap(([name, part]) => {
          // The parts are named after the indexes of the sheets; all others contain no array formulas.
          const arrays = new RangeIndex(
            findArrayFormulas(model, [+name, -1, -1, -1, -1]).map((array) => [array.range, array]),
          );
          return Object.entries(part ?? {})
            .filter(([field]) => field !== "calcPr")
            .map(([field, value]) => [`${name}.${field}`, hashOf(value, arrays)]);
        }),
      );
    },
    [TestApiRequest.WorkbookSetCollaborators]: (users: Collaborator[]) => collaboratorsStore.setUsers(users),
  },
};

/**
 * Hashes a part of the workbook without calculated results and recalculation flags, because a file may contain results
 * that differ from ours.
 */
function hashOf(part: unknown, arrays: RangeIndex<unknown>): number {
  // A cell inside the range of an array formula may hold a result without having `f` itself, so it
  // is recognized by its address `r`.
  const isResult = ({ f, r }: { f?: unknown; r?: unknown }) => {
    const cell = typeof r === "string" && fromA1Text(r);
    return !!f || (!!cell && arrays.intersects(cell));
  };
  // The replacer runs before `stringify` descends into what it returns, so fields are dropped and
  // sorted at every depth.
  const text = JSON.stringify(part, (name, value) => {
    if (name === "parent_" || name === "ca") return undefined;
    if (!isPlainObject(value)) return value;
    // Undo may change the order of attributes.
    const fields = Object.entries(value).sort(([first], [second]) => (first < second ? -1 : 1));
    // `{ r: "A1", f: "B1*2", v: "6" }` is reduced to `f` and `r`, in this order. Cells without
    // results keep `v` and `t`, so a changed constant changes the hash.
    return Object.fromEntries(isResult(value) ? fields.filter(([field]) => field !== "v" && field !== "t") : fields);
  });
  // Stays within 32 bits: "ab" gives 97 * 31 + 98 = 3105. An undefined part has no JSON text and
  // hashes to 0.
  let hash = 0;
  for (let at = 0; at < (text?.length ?? 0); at++) hash = (Math.imul(hash, 31) + text.charCodeAt(at)) | 0;
  return hash;
}

/*
 * Connects the events of the editor to the shared time measurement: loading, committed changes,
 * typing and switching sheets. Each is mapped to a key with its own threshold, and most are
 * reported once the grid has been rendered, but typing after the next frame. Reports also carry
 * the size of the workbook. The workbook must be in the model before the service starts, because
 * the load event is named after its size.
 */
import { apdex } from "@zorvy/editor-shared";
import { compareShallow, Initable, reaction, service } from "@zorvy/signals";
import { sum } from "@zorvy/utils";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";
import { workbookOpening } from "../grid/WorkbookOpening.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

const thresholds = {
  "spreadsheet.load.small": 2000,
  "spreadsheet.load.medium": 3500,
  "spreadsheet.load.large": 5000,
  "editing.textInput": 50,
  "editing.textDelete": 50,
  "editing.paste": 500,
  "editing.undo": 200,
  "editing.redo": 200,
  "search.find": 500,
  "editing.commit": 200,
  "sheet.switch": 500,
  "data.sort": 1000,
  "data.filter": 1000,
  "structure.change": 500,
};
/**
 * Derived from the thresholds, so an event without one doesn't compile.
 */
type EventKey = keyof typeof thresholds;

/** The events by the names of the actions that cause them. */
const CHANGES: readonly (readonly [RegExp, EventKey])[] = [
  [/^InputUpdate$/, "editing.commit"],
  [/^paste/, "editing.paste"],
  [/^sort$/, "data.sort"],
  [/^Filter/, "data.filter"],
  [/^(insert|delete)(Rows|Columns|Cells)$/, "structure.change"],
];

/** Measures how long loading the workbook and the most common edits take. */
export class WorkbookApdex extends Initable {
  override init(): void {
    super.init();
    apdex.registerApdexConfig({
      thresholds,
      // A function, because edits change the size: inserting a row can raise the count from 1001
      // to 1011 between two reports.
      metadata: () => ({ sizeBucket: sizeBucket(), cellCount: countCells() }),
      subscribeAfterRender: (callback) => workbookOpening.renderer?.afterRender.once(callback),
    });
    apdex.reportAfterRender(`spreadsheet.load.${sizeBucket()}`, 0);
    this.onDestroy(apdex.followInput());
    commandManager.emitter.subscribe("afterModelChange", (change) => {
      // Changes that match no pattern have no key and aren't measured.
      const key = eventKeyOf(change);
      const details = key === "structure.change" ? { operation: change.actionName } : undefined;
      if (key) apdex.reportInputAfterRender(key, details);
    });
    // The length is watched along with the time of the change, to tell deleting from typing. Each
    // run creates a new object, so they are compared by their fields.
    reaction(
      () => ({ changedAt: formulaBarStore.changedAt, length: formulaBarStore.textInput.length }),
      (text, former) => {
        // Text that changes without a new `changedAt`, or once editing has ended, isn't typing.
        // Replacing text by other text of the same length counts as input.
        if (!formulaBarStore.isEditing || text.changedAt === former.changedAt) return;
        apdex.reportInputAfterFrame(text.length < former.length ? "editing.textDelete" : "editing.textInput");
      },
      { equals: compareShallow },
    );
    reaction(
      () => sheetsStore.activeSheetId,
      () => apdex.reportInputAfterRender("sheet.switch"),
    );
  }
}

export const workbookApdex = service(WorkbookApdex);

/**
 * The origin is checked before the name, so undoing a paste counts as an undo and not as another
 * paste.
 */
function eventKeyOf({ origin, actionName = "" }: CommittedChange): EventKey | undefined {
  if (origin === "undo" || origin === "redo") return `editing.${origin}`;
  return CHANGES.find(([pattern]) => pattern.test(actionName))?.[1];
}

/** Returns the number of cells in the used ranges of all sheets. An empty sheet counts as one cell. */
function countCells(): number {
  return sum(
    commandManager.model.worksheet.map((sheet) => {
      // The used area ends at zero-based indexes, so J100 gives 99 and 9, and (99 + 1) × (9 + 1) =
      // 1000 cells. Without a used area both default to 0, which gives 1.
      const [, , bottom = 0, right = 0] = sheet?.sheetData.usedArea ?? [];
      return (bottom + 1) * (right + 1);
    }),
  );
}

/**
 * Both limits belong to "medium": 999 cells are small, 1000 and 10,000 medium, 10,001 large.
 */
function sizeBucket(): "small" | "medium" | "large" {
  const count = countCells();
  return count < 1000 ? "small" : count <= 10_000 ? "medium" : "large";
}

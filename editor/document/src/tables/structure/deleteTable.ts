import type { TableNode } from "@zorvy/zizove";
import { command } from "../../editing/command.ts";
import { edit } from "../../editing/TrackingSwitch.ts";
import { editorSelection } from "../../positions/EditorSelection.ts";
import { startOf } from "../../positions/positions.ts";

/** Deletes a table with its contents, and moves the caret to the text after it. */
export const deleteTable = command({ actionName: "deleteTable" }, (table: TableNode) => {
  editorSelection.setCaret(startOf(table.nextSibling!));
  edit().deleteElement(table);
});

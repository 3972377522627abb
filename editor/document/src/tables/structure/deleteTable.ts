import type { TableNode } from "@zorvy/zizove";
import { command } from "../../editing/command.ts";
import { edit } from "../../editing/TrackingSwitch.ts";
import { editorSelection } from "../../places/EditorSelection.ts";
import { startOf } from "../../places/places.ts";

/** Deletes a table with all in it, and puts the caret where the text goes on. */
export const deleteTable = command({ actionName: "deleteTable" }, (table: TableNode) => {
  editorSelection.setCaret(startOf(table.nextSibling!));
  edit().deleteElement(table);
});

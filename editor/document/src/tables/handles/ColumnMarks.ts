/*
 * Puts draggable marks for column borders on the horizontal ruler. Initialising the service
 * registers `marksAt`, which looks for the selected table on the ruler's page and column and
 * returns a mark for each border that can be moved there.
 */
import { Initable, service } from "@zorvy/signals";
import type { RulerContext, RulerMark } from "../../rulers/RulerMark.ts";
import { rulerStore } from "../../rulers/RulerStore.ts";
import { t } from "../messages.ts";
import { tableSettingsStore } from "../TableSettingsStore.ts";
import { columnBorderLimits, moveColumnBorder } from "./borderDrag.ts";
import { editableTablesOn } from "./tablePages.ts";

/** Adds the borders between the cells of the current row to the ruler. */
export class ColumnMarks extends Initable {
  override init(): void {
    super.init();
    rulerStore.addMarks("horizontal", marksAt);
  }
}

export const columnMarks = service(ColumnMarks);

function marksAt({ page, column }: RulerContext): RulerMark[] {
  const { rect } = tableSettingsStore;
  const tablePage =
    rect && editableTablesOn(page).find((table) => table.layout.node === rect.table && table.column === column);
  if (!tablePage) return [];
  const { edges } = tablePage.layout;
  const cells = rect.table.meta.matrix[rect.rows[0]]!.map(({ origin }) => origin);
  // Adjacent cells share a border, so a set keeps it once: a cell over columns 0 and 1 and another
  // in column 2 give 0, 2 and 3.
  const borders = new Set(cells.flatMap(({ gridColumn, columns }) => [gridColumn, gridColumn + columns]));
  return [...borders].flatMap((border): RulerMark | [] => {
    const limits = border < edges.length && columnBorderLimits(tablePage, border);
    if (!limits) return [];
    const position = tablePage.x + edges[border]!;
    return {
      key: `tableColumn${border}`,
      label: t("column_border"),
      shape: "edge",
      position,
      // The width of the previous column is displayed while dragging.
      origin: border ? tablePage.x + edges[border - 1]! : undefined,
      min: position - limits.back,
      max: position + limits.forth,
      // The ruler passes a new position, while the border is moved by its distance from the old
      // one.
      move: (to) => moveColumnBorder(tablePage, border, to - position),
    };
  });
}

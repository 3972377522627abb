import { Icon } from "@zorvy/design-system";
import { actionTable } from "@zorvy/editor-shared";
import { getRangeRect } from "@zorvy/grid";
import { validationAt } from "@zorvy/sheet-operations";
import { observer } from "@zorvy/signals/react";
import { commandManager } from "../editing/CommandManager.ts";
import { filterStore } from "../filters/FilterStore.ts";
import { activeCellStyleStore } from "../formatting/ActiveCellStyleStore.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { t } from "./messages.ts";
import { viewPicture } from "./viewPicture.ts";

/** In screen pixels. In a narrower cell, the button would cover the picture. */
const [SIZE, GAP, MIN_CELL_WIDTH] = [14, 3, 40];
/** The width of a filter or drop-down button, which grows with the zoom. */
const OTHER_BUTTON = 20;

/**
 * The button that enlarges the picture in the active cell. It is at the right edge of the cell, aligned vertically like
 * its text.
 */
export const PictureButton = observer(() => {
  const { activeCell } = selectionStore;
  const pane = panesStore.getPaneByPath([activeCell[0], activeCell[1]]);
  if (!pane) return null;
  const { zoom } = scrollStore;
  const rect = getRangeRect(activeCell, gridDataStore.geometry);
  const taken = hasOtherButton() ? OTHER_BUTTON * Math.max(zoom, 1) : 0;
  if (rect.width * zoom < MIN_CELL_WIDTH + taken) return null;
  const left = (rect.x + rect.width - pane.origin.x) * zoom - taken - SIZE - GAP;
  const vertical = activeCellStyleStore.format?.alignment.vertical ?? "bottom";
  const room = rect.height * zoom - SIZE;
  const place = vertical === "top" ? GAP : vertical === "bottom" ? room - GAP : room / 2;
  const top = (rect.y - pane.origin.y) * zoom + place;
  return (
    <div
      className="zrv-cell-buttons-pane"
      style={{ left: pane.x, top: pane.y, width: pane.width, height: pane.height }}
    >
      <button
        type="button"
        className="zrv-cell-button"
        style={{ left, top, width: SIZE, height: SIZE }}
        tabIndex={-1}
        aria-label={t("view")}
        title={t("view")}
        data-testid="view-picture"
        onMouseDown={(event) => event.preventDefault()}
        onClick={() => actionTable.run(viewPicture, "Canvas")}
      >
        <Icon name="zoomIn" size="xs" />
      </button>
    </div>
  );
});

/** Whether there is a filter or drop-down button at the right edge of the cell. */
function hasOtherButton(): boolean {
  const [row, column] = selectionStore.activeCell;
  const validation = validationAt(commandManager.model, [sheetsStore.activeSheetIndex, row, column]);
  return filterStore.around?.range[0] === row || validation?.node.type === "list";
}

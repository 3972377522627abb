import { Icon } from "@zorvy/design-system";
import { actionTable } from "@zorvy/editor-shared";
import { getRangeRect } from "@zorvy/grid";
import { validationAt } from "@zorvy/sheet-operations";
import { observer } from "@zorvy/signals/react";
import { commandManager } from "../editing/CommandManager.ts";
import { filterStore } from "../filters/FilterStore.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { t } from "./messages.ts";
import { viewPicture } from "./viewPicture.ts";

/** In pixels of the screen. In a cell that is narrower than twice as much, its buttons would hide the picture. */
const [LARGEST, GAP] = [20, 2];

/** In the corner of the active cell, and makes its picture larger. */
export const PictureButton = observer(() => {
  const { activeCell } = selectionStore;
  const pane = panesStore.getPaneByPath([activeCell[0], activeCell[1]]);
  if (!pane) return null;
  const { zoom } = scrollStore;
  const rect = getRangeRect(activeCell, gridDataStore.geometry);
  const taken = hasOtherButton() ? LARGEST * Math.max(zoom, 1) : 0;
  if (rect.width * zoom < 2 * LARGEST + taken) return null;
  const size = Math.min(rect.height * zoom - 2 * GAP, LARGEST);
  const left = (rect.x + rect.width - pane.origin.x) * zoom - taken - size - GAP;
  const top = (rect.y - pane.origin.y) * zoom + GAP;
  return (
    <div
      className="zrv-cell-buttons-pane"
      style={{ left: pane.x, top: pane.y, width: pane.width, height: pane.height }}
    >
      <button
        type="button"
        className="zrv-cell-button"
        style={{ left, top, width: size, height: size }}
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

/** Whether the button of a filter or of a list has the cell's right edge already. */
function hasOtherButton(): boolean {
  const [row, column] = selectionStore.activeCell;
  const validation = validationAt(commandManager.model, [sheetsStore.activeSheetIndex, row, column]);
  return filterStore.around?.range[0] === row || validation?.node.type === "list";
}

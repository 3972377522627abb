import { Icon, Popover } from "@zorvy/design-system";
import { getRangeRect } from "@zorvy/grid";
import { observer } from "@zorvy/signals/react";
import { useEffect, useRef } from "react";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { visibleCellsRect } from "../grid/visibleCellsRect.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { t } from "./messages.ts";
import { ValueList, valueListStore } from "./ValueListStore.ts";
import "./ValueListButton.css";

/** In screen pixels: the size of the button, and its distance from the frame around the cell. */
const [SIZE, GAP] = [18, 2];

/** The button next to the active cell that opens its drop-down list. */
export const ValueListButton = observer(() => {
  const cell = useRef<HTMLDivElement>(null);
  const { activeCell } = selectionStore;
  const pane = panesStore.getPaneByPath([activeCell[0], activeCell[1]]);
  const { validation, isOpen } = valueListStore;
  const hasList = validation !== undefined;
  useEffect(() => {
    // Loads the list in advance, so that it opens at once. If that fails, opening it tries again.
    if (hasList) ValueList.load().catch(() => {});
  }, [hasList]);
  if (!validation || !pane) return null;
  const { zoom } = scrollStore;
  const rect = getRangeRect(activeCell, gridDataStore.geometry);
  const [left, width] = [(rect.x - pane.origin.x) * zoom, rect.width * zoom];
  const button = valueListStore.buttonOf(activeCell);
  // If the value needs the whole cell, the button is outside the cell, except at the edge of the window and for chips.
  const isInside = validation.viewType === "chip" || left + width + GAP + SIZE > pane.width;
  const place = button
    ? {
        left: (button.x - rect.x) * zoom,
        top: (button.y - rect.y) * zoom,
        width: button.width * zoom,
        height: button.height * zoom,
      }
    : { bottom: 0, width: SIZE, height: "100%", maxHeight: SIZE, right: isInside ? GAP : -SIZE - GAP };
  return (
    <div
      className="zrv-cell-buttons-pane"
      style={{ left: pane.x, top: pane.y, width: pane.width, height: pane.height }}
    >
      <div
        ref={cell}
        className="zrv-value-list-cell"
        style={{ left, top: (rect.y - pane.origin.y) * zoom, width, height: rect.height * zoom }}
      >
        {!validation.showDropDown && (
          <button
            type="button"
            className="zrv-cell-button"
            style={place}
            tabIndex={-1}
            aria-label={t("open")}
            aria-haspopup="listbox"
            aria-expanded={isOpen}
            data-testid="value-list"
            onMouseDown={(event) => event.preventDefault()}
            onClick={() => (isOpen ? valueListStore.close() : valueListStore.open())}
          >
            <Icon name="chevronDown" size="xs" />
          </button>
        )}
      </div>
      <Popover
        isOpen={isOpen}
        anchor={cell}
        boundary={visibleCellsRect()}
        label={t("open")}
        testId="value-list-popup"
        className="zrv-value-list-popup"
        onOpenChange={() => valueListStore.close()}
      >
        <ValueList />
      </Popover>
    </div>
  );
});

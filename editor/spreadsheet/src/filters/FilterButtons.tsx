/*
 * Draws a button in each header cell of a filter that has space for one, and opens the pop-up with
 * the filter options from it. Filters are matched with the panes that contain their header row, so
 * a filter that spans several panes has its columns divided among them. Whether a pop-up is open
 * is kept in `filterStore` by sheet row and column, while the filter itself and the pop-up count
 * columns from the filter's first one.
 */
import { Icon, Popover } from "@zorvy/design-system";
import type { Pane } from "@zorvy/grid";
import type { SheetFilter } from "@zorvy/sheet-operations";
import { observer } from "@zorvy/signals/react";
import { type CSSProperties, useEffect, useRef } from "react";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetContext } from "../editing/PageSheetContext.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { visibleCellsRect } from "../grid/visibleCellsRect.ts";
import { FilterPopup, filterStore } from "./FilterStore.ts";
import { t } from "./messages.ts";

/** In pixels at zoom 1: the size of a button, and the minimum width of a column that has space for one. */
const [SIZE, MIN_BUTTON_COLUMN_WIDTH] = [16, 24];

/** The buttons in the header rows of filters. */
export const FilterButtons = observer(() =>
  filterStore.filters.flatMap((filter) =>
    panesStore.panes
      .filter(({ range }) => filter.range[0] >= range[0] && filter.range[0] <= range[2])
      .map((pane) => <PaneButtons key={`${filter.place.tableIndex} ${pane.key}`} filter={filter} pane={pane} />),
  ),
);

/**
 * Renders the buttons of one filter within one pane. The container has the position and size of
 * the pane, and the buttons are placed relative to it.
 */
const PaneButtons = observer(({ filter, pane }: { filter: SheetFilter; pane: Pane }) => {
  const { cs, rs } = gridDataStore;
  const { zoom } = scrollStore;
  const [row, left, , right] = filter.range;
  // Users often open a filter that the sheet has, so its code is loaded ahead.
  useEffect(() => {
    // The request is cancelled on unmounting, so a pane that disappears before the browser is idle
    // doesn't start the load.
    const request = requestIdleCallback(() => void FilterPopup.load());
    return () => cancelIdleCallback(request);
  }, []);
  const columns: number[] = [];
  // Only columns that are in both the filter and the pane are visited. `withoutButton` holds
  // offsets from the filter's first column: for a filter that starts at column 2, sheet column 5
  // is looked up as 3.
  for (let column = Math.max(left, pane.range[1]); column <= Math.min(right, pane.range[3]); column++)
    if (cs.sizeOf(column) >= MIN_BUTTON_COLUMN_WIDTH && !filter.withoutButton.has(column - left)) columns.push(column);
  // This return has to stay below the effect, because React needs the same hooks to run on every
  // render.
  if (rs.isHidden(row)) return null;
  // Low rows get a smaller button: a row of 15 pixels gives 13, and one of 18 or more gives the
  // full 16.
  const size = Math.min(SIZE, rs.sizeOf(row) - 2);
  // Buttons sit one pixel inside the bottom right corner of their cell. With a right edge at 100,
  // a size of 16 and a pane origin of 0, `left` is 83 before zooming. Positions are computed in
  // unzoomed pixels and multiplied by the zoom last.
  return (
    <div
      className="zrv-cell-buttons-pane"
      style={{ left: pane.x, top: pane.y, width: pane.width, height: pane.height }}
    >
      {columns.map((column) => (
        <HeaderButton
          // A key relative to the filter keeps an open pop-up when another user inserts columns before it.
          key={column - left}
          filter={filter}
          column={column}
          style={{
            left: (cs.at(column + 1) - 1 - size - pane.origin.x) * zoom,
            top: (rs.at(row + 1) - 1 - size - pane.origin.y) * zoom,
            width: size * zoom,
            height: size * zoom,
          }}
        />
      ))}
    </div>
  );
});

/**
 * A header button with its pop-up, which is anchored to the button. `column` is a sheet column
 * here, so it is made relative to the filter before it is passed on to `FilterPopup`.
 */
const HeaderButton = observer(
  ({ filter, column, style }: { filter: SheetFilter; column: number; style: CSSProperties }) => {
    const button = useRef<HTMLButtonElement>(null);
    const [row, left] = filter.range;
    const isOpen = filterStore.isOpen(row, column);
    const isFiltered = filter.filtered.has(column - left);
    const name = sheetContext.displayedText(commandManager.model, [filter.place.sheet, row, column]);
    const label = t("filter_of", { name });
    // Preventing the default of the mouse press keeps the focus where it is, as the browser would
    // otherwise move it to the button.
    return (
      <>
        <button
          ref={button}
          type="button"
          className="zrv-cell-button zrv-filter-button"
          style={style}
          tabIndex={-1}
          aria-label={label}
          aria-haspopup="dialog"
          aria-expanded={isOpen}
          data-filtered={isFiltered}
          data-column={column}
          onMouseDown={(event) => event.preventDefault()}
          onClick={() => (isOpen ? filterStore.close() : filterStore.open(row, column))}
        >
          <Icon name={isFiltered ? "filter" : "chevronDown"} size="xs" />
        </button>
        <Popover
          isOpen={isOpen}
          anchor={button}
          boundary={visibleCellsRect()}
          label={label}
          placement="bottom-end"
          testId="filter-popup"
          onOpenChange={() => filterStore.close()}
        >
          <FilterPopup filter={filter} column={column - left} close={() => filterStore.close()} />
        </Popover>
      </>
    );
  },
);

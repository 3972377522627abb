/*
 * Draws the table controls as buttons and lines over the pages and turns pointer events into
 * selections, insertions and drags. Pointer moves over the viewport write `pointer` in
 * `tableControlsStore`, whose computed values decide what the observers here render. Clicks select
 * or insert directly, while presses on borders and move bars start a drag in the gestures module.
 * That drag writes `guide` back to the store, so its line is rendered here too. Positions are in
 * screen pixels relative to the scrolling content, already scaled by the zoom.
 */
import { Icon, Tooltip } from "@zorvy/design-system";
import { appStore, documentFocus } from "@zorvy/editor-shared";
import { viewport } from "@zorvy/graphics";
import { observer } from "@zorvy/signals/react";
import { type ComponentProps, type MouseEvent, useEffect } from "react";
import { isIndexInRange } from "../../positions/TableRect.ts";
import { selectionReveal } from "../../selection/screen/SelectionReveal.ts";
import { t } from "../messages.ts";
import { selectTable, selectTableColumn, selectTableRow } from "../selectRect.ts";
import { dragControlStore } from "./DragControlStore.ts";
import { dragBorder, dragLines, insertAtLine } from "./gestures.ts";
import { type LineType, nearestLine, type ShownLine, tableControlsStore } from "./TableControlsStore.ts";
import { columnSpanGeometry, overlayStyleOf, type TableHit, type TablePage } from "./tablePages.ts";
import "./TableHandles.css";

/** The controls over the pages for selecting, inserting, moving and resizing rows and columns by pointer. */
export const TableHandles = observer(() => {
  useEffect(() => followPointer(viewport.element!), []);
  const { target, border, guide, dragControl } = tableControlsStore;
  // `target!` holds because `shouldHideControl` returns true without a target. A guide has
  // `limits` only while a border is dragged, because `dragBorder` spreads the border into it and
  // `dragLines` doesn't. The cover therefore gets a `data-type` for resizing, but not for moving
  // rows or columns.
  return (
    <div className="zrv-table-handles">
      {dragControl && <DragControls />}
      {target && <TableAnchor tablePage={target.tablePage} />}
      {(["row", "column"] as const).map(
        (type) => !tableControlsStore.shouldHideControl(type) && <LineControls key={type} type={type} hit={target!} />,
      )}
      {border && (
        <Handle
          data-handle="border"
          data-type={border.type}
          style={styleOfLine(border)}
          onMouseDown={(event) => dragBorder(event.nativeEvent, border)}
        />
      )}
      {guide && <Guide line={guide} />}
      {guide && <div data-sign="cover" data-type={"limits" in guide ? guide.type : undefined} />}
    </div>
  );
});

/**
 * Returns the cleanup for the effect. All three listeners share one signal, so a single abort
 * removes them together.
 */
function followPointer(pane: HTMLElement): () => void {
  const ended = new AbortController();
  const { signal } = ended;
  // While a button is pressed over a handle, `pointer` keeps its last value, so the pressed
  // control stays mounted and still receives its click. A pressed move anywhere else clears it.
  const follow = ({ x, y, buttons, target }: PointerEvent) => {
    // A small movement during a click must not hide the control.
    if (!buttons) tableControlsStore.pointer = { x, y };
    else if (!(target as Element).closest("[data-handle]")) forget();
  };
  // Without a pointer the store has no hits, so the anchor, the bars and the border disappear. The
  // move bars stay, because they depend on the selection instead.
  const forget = () => (tableControlsStore.pointer = undefined);
  pane.addEventListener("pointermove", follow, { signal });
  pane.addEventListener("pointerleave", forget, { signal });
  // Hides the controls while the user types.
  window.addEventListener("beforeinput", forget, { signal });
  return () => ended.abort();
}

/** A control that keeps the focus in the document, and doesn't scroll to the new selection. */
function Handle({ label, onMouseDown, onClick, ...element }: ComponentProps<"button"> & { label?: string }) {
  // Preventing the default keeps the browser from moving the focus to the button. The document is
  // focused before `onMouseDown` runs, so a drag starts with the focus already there.
  const press = (event: MouseEvent<HTMLButtonElement>) => {
    event.preventDefault();
    documentFocus.focus();
    onMouseDown?.(event);
  };
  // The cancel must come after `onClick`, because it is the handler that changes the selection and
  // thereby causes the scrolling.
  const click = (event: MouseEvent<HTMLButtonElement>) => {
    onClick?.(event);
    selectionReveal.cancel();
  };
  return (
    <Tooltip content={label}>
      <button type="button" tabIndex={-1} aria-hidden {...element} onMouseDown={press} onClick={click} />
    </Tooltip>
  );
}

/** The control at the corner of a table that selects all of it. Outlines the table on hover. */
const TableAnchor = observer(({ tablePage }: { tablePage: TablePage }) => {
  const { node } = tablePage.layout;
  // A table that spans pages has a part on each, so the page number is needed to outline only the
  // part whose anchor is hovered.
  const id = `table_anchor_${node._id}_${tablePage.page.number}`;
  // An anchor that is removed under the pointer fires no `pointerleave`, so the hover state is
  // reset on unmount.
  useEffect(() => () => dragControlStore.hideControl(), []);
  return (
    <>
      {dragControlStore.currentAnchorId === id && <div data-sign="outline" style={overlayStyleOf(tablePage)} />}
      <Handle
        data-handle="anchor"
        label={t("select_table")}
        style={{ left: tablePage.corner.x, top: tablePage.corner.y }}
        onPointerEnter={() => dragControlStore.handleMouseOverWithId(id)}
        onPointerLeave={() => dragControlStore.handleMouseOut()}
        onClick={() => selectTable(node)}
      >
        <Icon name="table" size="xs" />
      </Handle>
    </>
  );
});

/** A bar that selects the row or column under the pointer, and a button that inserts one at its nearer side. */
const LineControls = observer(({ type, hit }: { type: LineType; hit: TableHit }) => {
  const { tablePage, row, column } = hit;
  const line = nearestLine(hit, type);
  const { left, top } = styleOfLine(line);
  const isRow = type === "row";
  const isBefore = isRow ? line.offset === row.y : line.index === column;
  // Looked up on click, so the indexes come from the table's `meta` at that moment. Any cell of
  // the line would identify it: a row uses its first cell, a column the one in the hovered row.
  const cell = () => {
    const { meta } = tablePage.layout.node;
    const index = meta.rowIndexByRow.get(row.node)!;
    return (isRow ? meta.matrix[index]![0] : meta.metaAt(index, column))!.positionNode;
  };
  // Removed elements don't fire `mouseleave`.
  useEffect(() => () => tableControlsStore.leaveInsertMode(type), [type]);
  return (
    <>
      <Handle
        data-handle="select"
        data-type={type}
        label={t(`select_${type}`)}
        style={styleOfBar(tablePage, isRow ? row : columnSpanGeometry(tablePage, column, column))}
        onClick={() => (isRow ? selectTableRow : selectTableColumn)(cell())}
      />
      {tableControlsStore.insertMode === type && <Guide line={line} />}
      {!appStore.isReadonly && (
        <Handle
          data-handle="insert"
          data-type={type}
          label={t(isRow ? (isBefore ? "row_above" : "row_below") : isBefore ? "column_left" : "column_right")}
          style={{ left, top }}
          onPointerEnter={() => (tableControlsStore.insertMode = type)}
          onPointerLeave={() => tableControlsStore.leaveInsertMode(type)}
          onClick={() => insertAtLine(hit, line)}
        >
          <Icon name="add" size="xs" />
        </Handle>
      )}
    </>
  );
});

/** The bars for dragging the selected rows or columns, on each page of the table. */
const DragControls = observer(() => {
  // The fallback to an empty object lets the effect below run before the early return, since hooks
  // must be called in the same order on each render.
  const { type, rect } = tableControlsStore.dragControl ?? {};
  useEffect(() => () => dragControlStore.hideControl(), []);
  if (!type || !rect) return null;
  const { rowIndexByRow } = rect.table.meta;
  const tablePages = tableControlsStore.tablePages.filter(({ layout }) => layout.node === rect.table);
  return tablePages.map((tablePage) => {
    // Repeated rows are left out, so the bar covers only the selected rows themselves. A page
    // without any of them gets no bar.
    const rows = tablePage.layout.rows.filter(
      ({ node, isRepeated }) => !isRepeated && isIndexInRange(rect.rows, rowIndexByRow.get(node)!),
    );
    if (!rows.length) return null;
    // The bar reaches from the top of the first row to the bottom of the last: rows at 20 and 50
    // with heights 30 and 40 give y = 20 and height 70.
    const [{ y }, last] = [rows[0]!, rows.at(-1)!];
    const span =
      type === "row" ? { y, height: last.y + last.height - y } : columnSpanGeometry(tablePage, ...rect.columns);
    return (
      <Handle
        key={`${tablePage.corner.x} ${tablePage.corner.y}`}
        data-handle="move"
        data-type={type}
        label={t("move")}
        style={styleOfBar(tablePage, span)}
        onPointerEnter={() => dragControlStore.showControl()}
        onPointerLeave={() => dragControlStore.handleMouseOut()}
        onMouseDown={(event) => dragLines(event.nativeEvent, type, rect)}
      >
        <Icon name="dragHandle" size="xs" />
      </Handle>
    );
  });
});

/** A line between columns is displayed on all pages of its table. */
const Guide = observer(({ line }: { line: ShownLine }) => {
  const { node } = line.tablePage.layout;
  const isOwn = (other: TablePage) => other.layout.node === node;
  // A row's offset is only valid on its own page, while a column's offset from the left applies to
  // every part of the table.
  const tablePages = line.type === "row" ? [line.tablePage] : tableControlsStore.tablePages.filter(isOwn);
  return tablePages.map((tablePage) => (
    <div
      key={`${tablePage.corner.x} ${tablePage.corner.y}`}
      data-sign="guide"
      style={styleOfLine({ ...line, tablePage })}
    />
  ));
});

/**
 * The omitted dimension defaults to the whole table, so the line crosses all of it. With the
 * corner at x = 100 and zoom 2, a column offset of 50 gives `left` 200.
 */
function styleOfLine({ tablePage, type, offset }: ShownLine) {
  return overlayStyleOf(tablePage, type === "row" ? { y: offset, height: 0 } : { x: offset, width: 0 });
}

/** Returns the style of a bar along the left or top of a table. The style sheet defines its thickness. */
function styleOfBar(tablePage: TablePage, span: { y: number; height: number } | { x: number; width: number }) {
  const { left, top, width, height } = overlayStyleOf(tablePage, span);
  return "y" in span ? { left, top, height } : { left, top, width };
}

import { FeatureFlagKey } from "@zorvy/constants";
import { appStore, featureFlags } from "@zorvy/editor-shared";
import { type Point, viewport } from "@zorvy/graphics";
import { containsPoint, hitPage, type RowLayout } from "@zorvy/mapper";
import { computed, observable, service } from "@zorvy/signals";
import type { TableCellNode, TableNode } from "@zorvy/zizove";
import { isIndexInRange, type TableRect } from "../../positions/TableRect.ts";
import { activeStory } from "../../selection/activeStory.ts";
import { documentView } from "../../view/DocumentView.ts";
import { tableSettingsStore } from "../TableSettingsStore.ts";
import { type BorderLimits, columnBorderLimits, rowBorderLimits } from "./borderDrag.ts";
import { dragControlStore } from "./DragControlStore.ts";
import { distanceOutside, findTableHit, type TableHit, type TablePage, visibleTablePages } from "./tablePages.ts";

/**
 * How close the pointer must be to a border to drag it, and the distance outside a table at which its controls are
 * displayed, in screen pixels.
 */
const BORDER_REACH = 3;
const CONTROLS_REACH = 30;
/** Replaces `CONTROLS_REACH` where there is other text next to the table, because users may want to click that. */
const REACH_OVER_TEXT = 3;

export type LineType = "row" | "column";

/** A displayed line of the grid: before the row or column `index`, with its offset from the table's top left corner. */
export interface ShownLine {
  readonly tablePage: TablePage;
  readonly type: LineType;
  readonly index: number;
  readonly offset: number;
}

/** A line that can be dragged. A line between rows belongs to the row above. */
export interface DraggableBorder extends ShownLine {
  readonly limits: BorderLimits;
  readonly row?: RowLayout;
}

/** Determines which controls are displayed around the table under the pointer. */
export class TableControlsStore {
  /** Relative to the window. `undefined` while the pointer is elsewhere or a button is pressed. */
  @observable.ref accessor pointer: Point | undefined;
  /** What the control under the pointer would insert. */
  @observable.ref accessor insertMode: LineType | undefined;
  /** The new position of what is being dragged. */
  @observable.ref accessor guide: ShownLine | undefined;
  /**
   * The table that the pointer was last inside of. Only this one has controls, because they would cover text that the
   * user wants to click.
   */
  #entered: TableNode | undefined;

  @computed get tablePages(): TablePage[] {
    return visibleTablePages();
  }

  /** The pointer's position relative to each visible table, the inner ones first. */
  @computed get hits(): TableHit[] {
    if (!this.pointer) return [];
    const point = documentView.pages!.fromScreen(this.pointer);
    return this.tablePages.map((tablePage) => findTableHit(tablePage, point)).reverse();
  }

  /** Whether the pointer is on a line of text, including its empty parts. */
  @computed get #isOnText(): boolean {
    const { pages } = documentView;
    const { index, point } = pages!.findNearestPage(pages!.fromScreen(this.pointer!));
    const { line } = hitPage(pages!.column.pages[index]!, point, activeStory());
    return line !== undefined && containsPoint({ ...line.container, y: line.y, height: line.line.height }, point);
  }

  /** The cell under the pointer, or next to the control under the pointer. */
  @computed get target(): TableHit | undefined {
    const target = this.hits.find((hit) => {
      const [before, after] = distanceOutside(hit);
      if (!before && !after) return true;
      if (hit.tablePage.layout.node !== this.#entered) return false;
      const isInReach = before <= CONTROLS_REACH && after <= CONTROLS_REACH / 3;
      return isInReach && (Math.max(before, after) <= REACH_OVER_TEXT || !this.#isOnText);
    });
    this.#entered = target?.tablePage.layout.node;
    return target;
  }

  get targetCell(): TableCellNode | undefined {
    const cell = this.target?.cellArea?.node;
    return cell?.destroyed ? undefined : cell;
  }

  /** The border that can be dragged from the pointer's position. */
  @computed get border(): DraggableBorder | undefined {
    if (appStore.isReadonly) return undefined;
    const near = this.hits.filter((hit) => Math.max(...distanceOutside(hit)) <= BORDER_REACH);
    return near.map(findBorder).find(Boolean);
  }

  /** The selection if it consists of whole rows or whole columns that can be dragged. */
  @computed get dragControl(): { type: LineType; rect: TableRect } | undefined {
    const isOn = featureFlags.isOn(FeatureFlagKey.TABLE_ROW_AND_COLUMNS_DND);
    return isOn && !appStore.isReadonly ? findSelectedWholeLines() : undefined;
  }

  leaveInsertMode(type: LineType): void {
    if (this.insertMode === type) this.insertMode = undefined;
  }

  shouldHideControl(type: LineType): boolean {
    const { target, targetCell, dragControl, insertMode } = this;
    const position = targetCell?.effectiveMeta;
    if (!target || !position || dragControlStore.isDragControlVisible || (insertMode && insertMode !== type))
      return true;
    if (type === "row" ? position.colIndex > 0 : target.cellArea!.y > target.tablePage.layout.rows[0]!.height / 2)
      return true;
    if (dragControl?.type !== type || dragControl.rect.table !== targetCell!.table) return false;
    const { rows, columns } = dragControl.rect;
    return isIndexInRange(rows, position.rowIndex) && isIndexInRange(columns, position.gridColumn);
  }
}

export const tableControlsStore = service(TableControlsStore);

/**
 * Returns `undefined` unless the selection consists of either whole rows or whole columns, but not of the whole table.
 */
export function findSelectedWholeLines(): { type: LineType; rect: TableRect } | undefined {
  const { rect, isCellSelectionMode } = tableSettingsStore;
  if (!rect || !isCellSelectionMode) return undefined;
  const { table, rows, columns } = rect;
  const selected = table.meta.matrix.slice(rows[0], rows[1] + 1);
  const hasColumns = selected.length === table.meta.rowsCount;
  const hasRows = selected.flat().every(({ gridColumn }) => isIndexInRange(columns, gridColumn));
  return hasRows === hasColumns ? undefined : { type: hasRows ? "row" : "column", rect };
}

/** Returns the nearest line between rows or columns. */
export function nearestLine({ tablePage, point, row, column }: TableHit, type: LineType): ShownLine {
  const { edges, node } = tablePage.layout;
  if (type === "column") {
    const index = point.x > (edges[column]! + edges[column + 1]!) / 2 ? column + 1 : column;
    return { tablePage, type, index, offset: edges[index]! };
  }
  const below = point.y > row.y + row.height / 2 ? 1 : 0;
  return { tablePage, type, index: node.meta.rowIndexByRow.get(row.node)! + below, offset: row.y + below * row.height };
}

/** Lines within a merged cell are invisible and can't be dragged there. */
function findBorder(hit: TableHit): DraggableBorder | undefined {
  const { tablePage, point, cellArea } = hit;
  if (!cellArea) return undefined;
  const reach = BORDER_REACH / viewport.zoom.value;
  const isAt = (at: number, offset: number, start: number, size: number) =>
    Math.abs(at - offset) <= reach && (offset < start + 1 || offset > start + size - 1);
  const upright = nearestLine(hit, "column");
  if (isAt(point.x, upright.offset, cellArea.x, cellArea.width)) {
    const limits = columnBorderLimits(tablePage, upright.index);
    return limits && { ...upright, limits };
  }
  const level = nearestLine(hit, "row");
  const row = tablePage.layout.rows.findLast(({ y }) => y < level.offset - 0.5);
  const limits = row && isAt(point.y, level.offset, cellArea.y, cellArea.height) && rowBorderLimits(tablePage, row);
  return limits ? { ...level, limits, row } : undefined;
}

/*
 * Defines the actions that create, reapply, clear, remove and open filters, and `filterColumn`,
 * which stores the choices for a column. `onSheet` builds an action that is off during editing in
 * the formula bar, and `onFilter` extends it for actions that need `filterStore.current`. Changes
 * to an existing filter go through `changeFilter`, which picks the ranges for `changeCells` by the
 * sheet's protection. A new filter calls `changeCells` directly with the area that it will cover.
 */
import type { Action } from "@zorvy/editor-shared";
import {
  applyFilterColumn,
  clearAutoFilter,
  clearFilterConditions,
  createAutoFilter,
  type FilterColumnModel,
  filterByCell,
  findFilterArea,
  type InstructionContext,
  type Refusal,
  reapplyFilter,
  type SheetFilter,
} from "@zorvy/sheet-operations";
import type { Result } from "@zorvy/utils";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { changeCells } from "../editing/changeCells.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { filterStore } from "./FilterStore.ts";
import { t } from "./messages.ts";

type Look = Pick<Action, "name" | "label" | "icon" | "keys">;

const onSheet = (look: Look, isEnabled: () => boolean, run: () => void): Action => ({
  ...look,
  edits: true,
  isEnabled: () => !formulaBarStore.isEditing && isEnabled(),
  run,
});

/** Changes a filter in one undo step. A protected sheet may allow using its filters. */
function changeFilter(
  actionName: string,
  { range, place }: SheetFilter,
  edit: (context: InstructionContext) => Result<unknown, Refusal> | void,
): void {
  // Here `autoFilter` means locked, and a missing value counts as true. Only an explicit `false`
  // passes no range; a sheet without any protection passes the filter's range too.
  const { autoFilter: isLocked = true } = sheetsStore.worksheet?.sheetProtection ?? {};
  changeCells(actionName, isLocked ? [[place.sheet, ...range]] : [], edit);
}

/**
 * By default such an action needs a column with a condition, as there is nothing to reapply or
 * clear without one.
 */
const onFilter = (
  look: Look,
  edit: (context: InstructionContext, filter: SheetFilter) => Result<unknown, Refusal> | void,
  isEnabled = (filter: SheetFilter) => filter.filtered.size > 0,
): Action =>
  onSheet(
    look,
    () => !!filterStore.current && isEnabled(filterStore.current),
    () => {
      // Relies on `isEnabled` having been true, since a missing filter isn't handled here. It is
      // read once, so that the range and the edit belong to the same filter.
      const filter = filterStore.current!;
      changeFilter(look.name, filter, (context) => edit(context, filter));
    },
  );

const activePath = () =>
  [sheetsStore.activeSheetIndex, ...selectionStore.activeCell.slice(0, 2)] as [number, number, number];

/** These keys add and remove the filter. */
const FILTER_KEYS = ["Mod+Shift+KeyL", "Mod+Alt+KeyF"];

/**
 * Shares its keys with `removeFilter`. This action needs a sheet without a current filter and the
 * other one needs a filter, so at most one of them is enabled.
 */
export const createFilter = onSheet(
  { name: "FilterCreate", label: t("create"), icon: "filter", keys: FILTER_KEYS },
  () => !!sheetsStore.worksheet && !filterStore.current,
  () => {
    const path = [
      sheetsStore.activeSheetIndex,
      ...findFilterArea(commandManager.model, sheetsStore.activeSheetIndex, selectionStore.selection),
    ] as const;
    changeCells("FilterCreate", [path], (context) => createAutoFilter(context, path));
  },
);

/**
 * The last argument replaces the default test, so that a filter without conditions can be removed
 * too.
 */
export const removeFilter = onFilter(
  { name: "FilterRemove", label: t("remove"), icon: "removeFilter", keys: FILTER_KEYS },
  (context, { place }) => clearAutoFilter(context, place),
  () => true,
);

export const reapplyFilters = onFilter(
  { name: "FilterReapply", label: t("reapply"), icon: "refresh" },
  (context, { place }) => reapplyFilter(context, place),
);

export const showAllRows = onFilter({ name: "FilterClear", label: t("clear") }, (context, { place }) =>
  clearFilterConditions(context, place),
);

/** Adds a filter first if there is none. */
export const filterByValue = onSheet(
  { name: "FilterByValue", label: t("by_value") },
  () => !!sheetsStore.worksheet && selectionStore.isOneCellSelected,
  () => {
    // The active cell may lie below the stored range of the filter, in rows that its list has
    // gained, so `current` alone wouldn't tell whether the cell belongs to it.
    const [cell, filter] = [activePath(), filterStore.findForActiveCell()];
    if (filter) return changeFilter("FilterByValue", filter, (context) => filterByCell(context, filter.place, cell));
    const path = [
      cell[0],
      ...findFilterArea(commandManager.model, sheetsStore.activeSheetIndex, selectionStore.selection),
    ] as const;
    // The filter and its condition are made in one call, so there is one command for both.
    changeCells("FilterByValue", [path], (context) => createAutoFilter(context, path, cell));
  },
);

export const openFilter: Action = {
  name: "FilterOpen",
  label: t("open"),
  keys: ["Alt+ArrowDown"],
  edits: true,
  // Enabled only in the header row, which is the first row of the range. Without a filter around
  // the cell the left side is `undefined` and equals no row.
  isEnabled: () => !formulaBarStore.isEditing && filterStore.around?.range[0] === selectionStore.activeCell[0],
  run: () => filterStore.open(selectionStore.activeCell[0], selectionStore.activeCell[1]),
};

/** Applies the user's choices for a column. If they don't change the filter, there is no undo step. */
export function filterColumn(filter: SheetFilter, model: FilterColumnModel): void {
  changeFilter("FilterColumn", filter, (context) => applyFilterColumn(context, filter.place, model));
}

/**
 * A function, because the first entry depends on whether there is a filter at the time of the
 * call.
 */
export const filterEntries = () => [filterStore.current ? removeFilter : createFilter, reapplyFilters, showAllRows];

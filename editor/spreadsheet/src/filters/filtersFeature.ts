/*
 * Registers the filter actions and places them in the data menu, the context menu and the toolbar.
 * `actions` lists both creating and removing, so that the keys they share work in either state.
 * The menus get their entries from functions, so `filterEntries` can offer whichever of the two
 * applies at the time.
 */
import type { Feature } from "@zorvy/editor-shared";
import { sortActions } from "../sorting/sortActions.ts";
import {
  createFilter,
  filterByValue,
  filterEntries,
  openFilter,
  reapplyFilters,
  removeFilter,
  showAllRows,
} from "./filterActions.ts";
import { t } from "./messages.ts";

/** Filters, and their button in the toolbar, which also sorts. */
export const filtersFeature: Feature = {
  actions: [createFilter, removeFilter, reapplyFilters, showAllRows, filterByValue, openFilter],
  menus: { data: [{ order: 20, entries: () => [...filterEntries(), openFilter] }] },
  contextMenu: [
    {
      order: 60,
      entries: [
        {
          name: "filter",
          label: t("filter"),
          icon: "filter",
          edits: true,
          entries: () => [filterByValue, ...filterEntries()],
        },
      ],
    },
  ],
  toolbar: [
    {
      order: 80,
      entries: [
        {
          name: "sortAndFilter",
          label: t("sort_and_filter"),
          icon: "filter",
          edits: true,
          entries: () => [...sortActions, "-", ...filterEntries()],
        },
      ],
    },
  ],
};

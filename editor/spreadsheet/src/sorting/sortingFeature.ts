import type { Feature } from "@zorvy/editor-shared";
import { sortActions } from "./sortActions.ts";

/** Sorting rows. */
export const sortingFeature: Feature = {
  actions: sortActions,
  menus: { data: [{ order: 10, entries: sortActions }] },
};

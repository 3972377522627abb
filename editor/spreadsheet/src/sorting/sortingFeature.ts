import type { Feature } from "@zorvy/editor-shared";
import { sortings } from "./sortActions.ts";

/** Sorting rows. */
export const sortingFeature: Feature = {
  actions: sortings,
  menus: { data: [{ order: 10, entries: sortings }] },
};

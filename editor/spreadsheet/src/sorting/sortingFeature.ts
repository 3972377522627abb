import type { Feature } from "@zorvy/editor-shared";
import { sortings } from "./sortActions.ts";

/** Putting rows into an order. */
export const sortingFeature: Feature = {
  actions: sortings,
  menus: { data: [{ order: 10, entries: sortings }] },
};

import type { Feature } from "@zorvy/editor-shared";
import { viewport } from "@zorvy/graphics";
import { gridDataStore } from "./GridDataStore.ts";
import { panesStore } from "./PanesStore.ts";

/** The cells of the active sheet, and where the user is on it. */
export const gridFeature: Feature = {
  services: [viewport, gridDataStore, panesStore],
};

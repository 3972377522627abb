import { type Feature, zoomFeature } from "@zorvy/editor-shared";
import { viewport } from "@zorvy/graphics";
import { collaboratorsOverlayStore } from "../collaborators/CollaboratorsOverlayStore.ts";
import { gridDataStore } from "./GridDataStore.ts";
import { scrollStore } from "./ScrollStore.ts";

/** The cells of the active sheet, and where the user is on it. */
export const gridFeature: Feature = {
  ...zoomFeature(scrollStore),
  services: [viewport, gridDataStore, collaboratorsOverlayStore],
};

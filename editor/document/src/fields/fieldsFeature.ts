import type { Action, Feature } from "@zorvy/editor-shared";
import { boundControls } from "./BoundControls.ts";
import { fieldHighlightStore } from "./FieldHighlightStore.ts";
import { isUpdatable } from "./fieldsAround.ts";
import { t } from "./messages.ts";
import { updateSelectedFields } from "./updateFields.ts";

const update: Action = {
  name: "updateFields",
  label: () => t(fieldHighlightStore.contents ? "update_contents" : "update_field"),
  icon: "refresh",
  keys: ["F9"],
  edits: true,
  run: updateSelectedFields,
};

/**
 * Page numbers, references to pages and tables of contents, whose text the program works out, and content controls that
 * show the same data.
 */
export const fieldsFeature: Feature = {
  actions: [update],
  contextMenu: [{ order: 35, isShown: () => fieldHighlightStore.highlighted.some(isUpdatable), entries: [update] }],
  services: [fieldHighlightStore, boundControls],
};

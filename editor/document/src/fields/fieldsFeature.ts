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
 * Page numbers, page references and tables of contents, whose text is computed, and content controls bound to the same
 * data.
 */
export const fieldsFeature: Feature = {
  actions: [update],
  contextMenu: [{ order: 35, isShown: () => fieldHighlightStore.highlighted.some(isUpdatable), entries: [update] }],
  services: [fieldHighlightStore, boundControls],
};

import { documentFocus } from "@zorvy/editor-shared";
import { rangePickStore } from "./RangePickStore.ts";

/**
 * Returns the focus to the cells, unless it is in a range field. Any other field writes its text when it loses the
 * focus, so call this before its chart is deselected.
 */
export function focusCells(): void {
  if (!rangePickStore.receiver) documentFocus.focus();
}

import { documentFocus } from "@zorvy/editor-shared";
import { rangePickStore } from "./RangePickStore.ts";

/**
 * Brings the focus back to the cells, unless it is in a field that waits for a range. Any other field writes its text
 * then: call this before the chart that it belongs to loses the selection.
 */
export function focusCells(): void {
  if (!rangePickStore.receiver) documentFocus.focus();
}

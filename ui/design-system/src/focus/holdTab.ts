import type { KeyboardEvent } from "react";

/**
 * Behind the last control of a dialog, the focus goes on to the first only with the next frame. Another Tab until then
 * would leave the dialog.
 */
export function holdTab(event: KeyboardEvent): void {
  const isBetween = (event.target as Element).hasAttribute("data-base-ui-focus-guard");
  if (event.key === "Tab" && isBetween) event.preventDefault();
}

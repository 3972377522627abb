import type { Window } from "@zorvy/desktop-shell";

/** Brings a window to the front, even if it was minimised. */
export function bringToFront(window: Window): void {
  if (window.isMinimized()) window.restore();
  window.focus();
}

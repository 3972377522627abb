import type { Window } from "@zorvy/desktop-shell";

/** Puts a window before the user, also one that was minimized. */
export function bringForward(window: Window): void {
  if (window.isMinimized()) window.restore();
  window.focus();
}

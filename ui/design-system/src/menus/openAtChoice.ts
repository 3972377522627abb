import type { FocusEvent, MouseEvent } from "react";

/** Returns the selected row, if most rows of the menu are options and not commands. */
function chosenRow(menu: HTMLElement): HTMLElement | null {
  const choices = [...menu.querySelectorAll<HTMLElement>("[role=menuitemradio]")];
  const isList = 2 * choices.length > menu.querySelectorAll("[role^=menuitem]").length;
  return (isList && choices.find(({ ariaChecked }) => ariaChecked === "true")) || null;
}

/** A `ref` for a menu that scrolls the selected row into view until the menu has its final size. */
export function scrollToSelectedRow(menu: HTMLElement | null): (() => void) | undefined {
  if (!menu) return undefined;
  const observer = new ResizeObserver(() => {
    const row = chosenRow(menu);
    if (row) menu.scrollTop = row.offsetTop - (menu.clientHeight - row.offsetHeight) / 2;
  });
  observer.observe(menu);
  return () => observer.disconnect();
}

/**
 * Like `scrollToSelectedRow`, but also focuses the menu immediately. If that happened a frame later, the keys until
 * then would be lost.
 */
export function focusMenu(menu: HTMLElement | null): (() => void) | undefined {
  menu?.focus({ preventScroll: true });
  return scrollToSelectedRow(menu);
}

/** Focus handler that moves the keyboard focus to the selected row of a list of options. Doesn't affect the pointer. */
export function focusSelectedRow({ currentTarget: menu, target, relatedTarget }: FocusEvent<HTMLElement>): void {
  const isByPointer = target !== menu && target.matches(":hover");
  if (!menu.contains(relatedTarget) && !isByPointer) mark(chosenRow(menu));
}

/**
 * Focus handler for a menu that was opened by a key: focuses the selected row, or else the first enabled one, so that
 * Enter chooses it.
 */
export function focusFirstRow({ currentTarget: menu, target, relatedTarget }: FocusEvent<HTMLElement>): void {
  if (target !== menu || menu.contains(relatedTarget)) return;
  const row = chosenRow(menu) ?? menu.querySelector<HTMLElement>("[role^=menuitem]:not([aria-disabled=true])");
  mark(row);
}

/** A new menu only notices the focus of its rows after everything is rendered, which is still before the next key. */
function mark(row: HTMLElement | null): void {
  queueMicrotask(() => row?.focus());
}

/**
 * Ignores the events that browsers send when an element opens under a resting pointer, so that only a moving pointer
 * selects a row.
 */
function ignoreAtRest(event: MouseEvent): void {
  if (!event.movementX && !event.movementY) event.stopPropagation();
}

/** Properties for the popup of every menu. */
export const ignoreRestingPointer = { onMouseMoveCapture: ignoreAtRest, onPointerMoveCapture: ignoreAtRest };

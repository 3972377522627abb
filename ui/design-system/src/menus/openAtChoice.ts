import type { FocusEvent, MouseEvent } from "react";

/** The row that is chosen, where the menu is a list of choices and not one of commands. */
function chosenRow(menu: HTMLElement): HTMLElement | null {
  const choices = [...menu.querySelectorAll<HTMLElement>("[role=menuitemradio]")];
  const isList = 2 * choices.length > menu.querySelectorAll("[role^=menuitem]").length;
  return (isList && choices.find(({ ariaChecked }) => ariaChecked === "true")) || null;
}

/** As the `ref` of a menu, keeps the chosen row of a long list in sight until the menu has its size. */
export function showChosenRow(menu: HTMLElement | null): (() => void) | undefined {
  if (!menu) return undefined;
  const observer = new ResizeObserver(() => {
    const row = chosenRow(menu);
    if (row) menu.scrollTop = row.offsetTop - (menu.clientHeight - row.offsetHeight) / 2;
  });
  observer.observe(menu);
  return () => observer.disconnect();
}

/** Does so, and gives the menu the keyboard at once. A frame later the keys that came meanwhile would be lost. */
export function enterMenu(menu: HTMLElement | null): (() => void) | undefined {
  menu?.focus({ preventScroll: true });
  return showChosenRow(menu);
}

/** Lets the keyboard enter a list of choices at the chosen row. The pointer goes where it likes. */
export function enterAtChosenRow({ currentTarget: menu, target, relatedTarget }: FocusEvent<HTMLElement>): void {
  const isByPointer = target !== menu && target.matches(":hover");
  if (!menu.contains(relatedTarget) && !isByPointer) mark(chosenRow(menu));
}

/** Lets a key that has opened a menu mark that row, or else the first one that can be used, so that Enter takes it. */
export function enterAtFirstRow({ currentTarget: menu, target, relatedTarget }: FocusEvent<HTMLElement>): void {
  if (target !== menu || menu.contains(relatedTarget)) return;
  const row = chosenRow(menu) ?? menu.querySelector<HTMLElement>("[role^=menuitem]:not([aria-disabled=true])");
  mark(row);
}

/**
 * A menu that has just opened hears of its rows' focus only once all is rendered. That is still before the next key.
 */
function mark(row: HTMLElement | null): void {
  queueMicrotask(() => row?.focus());
}

/**
 * Browsers say that a pointer has moved when something has opened under it. Only one that really moves selects a row.
 */
function ignoreAtRest(event: MouseEvent): void {
  if (!event.movementX && !event.movementY) event.stopPropagation();
}

/** What the popup of each menu gets. */
export const pointerAtRest = { onMouseMoveCapture: ignoreAtRest, onPointerMoveCapture: ignoreAtRest };

import type { FocusEvent } from "react";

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

/** Lets the keyboard enter a list of choices at the chosen row. The pointer goes where it likes. */
export function enterAtChosenRow(event: FocusEvent<HTMLElement>): void {
  enterAt(chosenRow, event);
}

/** Does the same with the first row of a menu that a key has opened, so that Enter takes it. */
export function enterAtFirstRow(event: FocusEvent<HTMLElement>): void {
  enterAt((menu) => menu.querySelector("[role^=menuitem]:not([aria-disabled=true])"), event);
}

function enterAt(
  rowOf: (menu: HTMLElement) => HTMLElement | null,
  { currentTarget: menu, relatedTarget }: FocusEvent<HTMLElement>,
): void {
  if (!menu.contains(relatedTarget) && !menu.matches(":hover")) rowOf(menu)?.focus();
}

import type { Point } from "./DrivenWindow.ts";
import type { DrivenWorkbook } from "./DrivenWorkbook.ts";

const POPUP = `document.querySelector("[role=menu], [role=dialog], [role=listbox]")`;
const SUBMENUS = `[...document.querySelectorAll("[role=menu] [aria-haspopup=menu]:not([aria-disabled=true])")]`;

/**
 * Opens and closes all menus of a workbook with their submenus, and everything else that opens from a bar. Returns how
 * many were opened.
 */
export async function openEveryPopup(window: DrivenWorkbook): Promise<number> {
  let opened = 0;
  const look = async () => {
    await window.waitFor(`!!${POPUP}`);
    opened++;
    const count = await window.evaluate<number>(`${SUBMENUS}.length`);
    for (let at = 0; at < count; at++, opened++) {
      await window.evaluate(`${SUBMENUS}[${at}].click()`);
      await window.waitFor(`${SUBMENUS}[${at}]?.ariaExpanded === "true"`);
    }
    while (await window.evaluate(`!!${POPUP}`)) await window.press("Escape");
  };

  const openers = await window.evaluate<Point[]>(`[...document.querySelectorAll("[aria-haspopup], [aria-expanded]")]
    .filter((element) => !element.disabled && element.checkVisibility({ visibilityProperty: true }))
    .map((element) => element.getBoundingClientRect())
    .map(({ x, y, width, height }) => ({ x: x + width / 2, y: y + height / 2 }))`);
  for (const place of openers) {
    await window.click(place);
    await look();
  }
  const cell = await window.centerOf("B3");
  // The headers are as far from the middle of the first cell as its lower right corner.
  const [middle, corner] = [await window.centerOf("A1"), await window.cornerOf("A1")];
  const column = { x: cell.x, y: 2 * middle.y - corner.y - 5 };
  const row = { x: 2 * middle.x - corner.x - 5, y: cell.y };
  for (const place of [cell, column, row, ".zrv-sheet-tabs [role=tab]"]) {
    await window.rightClick(place);
    await look();
  }
  return opened;
}

import type { Point } from "./DrivenWindow.ts";
import type { DrivenWorkbook } from "./DrivenWorkbook.ts";

const POPUP = `document.querySelector("[role=menu], [role=dialog], [role=listbox]")`;
const SUBMENUS = `[...document.querySelectorAll("[role=menu] [aria-haspopup=menu]:not([aria-disabled=true])")]`;

/** Opens and closes all menus of a workbook with their submenus, and whatever else opens from a bar. Returns how many. */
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
  const { x, y } = await window.find("canvas");
  const [cell, column, row] = [
    { x: x + 100, y: y + 50 },
    { x: x + 100, y: y + 5 },
    { x: x + 5, y: y + 50 },
  ];
  for (const place of [cell, column, row, ".zrv-sheet-tabs [role=tab]"]) {
    await window.rightClick(place);
    await look();
  }
  return opened;
}

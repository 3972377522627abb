import { app } from "@zorvy/desktop-shell";
import { DrivenWorkbook, openEveryPopup } from "@zorvy/main/testing";
import { err, ok } from "@zorvy/utils";
import { writeEach } from "./common/writeEach.ts";

/**
 * Opens every workbook of a folder in the running application, shows all sheets, and opens every menu and popup: menus
 * FROM TO [NAME...]. A workbook fails if an error is logged or if it has changed afterwards.
 */
export default function openAllMenus(words: string[]): Promise<void> {
  const errors: string[] = [];
  app.on("page-log", ({ level, text, record }) => {
    if (level === "error") errors.push(`${text} ${JSON.stringify(record).slice(0, 500)}`);
  });
  const write: Parameters<typeof writeEach>[2] = async (_, opened, path) => {
    errors.length = 0;
    const window = await DrivenWorkbook.of(opened);
    const [title, before] = [window.window.title(), await window.describe()];
    await openEveryPopup(window).catch((error) => errors.push(String(error)));
    for (const index of (await window.sheetNames()).keys()) if (!errors.length) await window.showSheet(index);
    await window.screenshot(path);
    if (errors.length) return err(errors.join("\n"));
    const after = await window.describe();
    const changed = Object.keys(before).filter((part) => before[part] !== after[part]);
    if (window.window.title() !== title) changed.push("its title");
    return changed.length ? err(`it has changed in ${changed.join(", ")}`) : ok();
  };
  return writeEach(words, ".png", write, /\.xlsx$/i);
}

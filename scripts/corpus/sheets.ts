import { app } from "@zorvy/desktop-shell";
import { DrivenWorkbook } from "@zorvy/main/testing";
import { err } from "@zorvy/utils";
import { writeEach } from "./common/writeEach.ts";

/** Maximum number of sheets that are shown per workbook. */
const MAX_SHEETS = 50;

/**
 * Opens every workbook of a folder in the running application and shows each of its sheets. Saves screenshots of the
 * sheets and a PDF of the workbook: sheets FROM TO [NAME...]. A workbook fails if an error is logged.
 */
export default function showAllSheets(words: string[]): Promise<void> {
  const errors: string[] = [];
  app.on("page-log", ({ level, text, record }) => {
    if (level === "error") errors.push(`${text} ${JSON.stringify(record)}`);
  });
  const write: Parameters<typeof writeEach>[2] = async (application, opened, path) => {
    errors.length = 0;
    const window = await DrivenWorkbook.of(opened);
    for (const [index, name] of (await window.sheetNames()).slice(0, MAX_SHEETS).entries()) {
      await window.showSheet(index);
      // Closes the notice of a workbook with pivot tables, which covers its cells.
      await window.press("Escape");
      await window.screenshot(path.replace(/\.png$/, `-${index + 1}.png`));
      if (errors.length) return err(`${name}: ${errors.join("\n")}`);
    }
    const exported = await application.exportPdf(window, path.replace(/\.png$/, ".pdf"));
    return errors.length ? err(`the PDF: ${errors.join("\n")}`) : exported;
  };
  return writeEach(words, ".png", write, /\.xlsx$/i);
}

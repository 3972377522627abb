import { app } from "@zorvy/desktop-shell";
import { DrivenWorkbook } from "@zorvy/main/testing";
import { err } from "@zorvy/utils";
import { writeEach } from "./common/writeEach.ts";

/** The most sheets of a workbook that are looked at. */
const MOST_SHEETS = 50;

/**
 * Lets the running application open every workbook of a folder and show each of its sheets. It writes their pictures,
 * and the PDF of all: sheets FROM TO [NAME...]. One for which anything is logged as an error has failed.
 */
export default function sheets(words: string[]): Promise<void> {
  const errors: string[] = [];
  app.on("page-log", ({ level, text, record }) => {
    if (level === "error") errors.push(`${text} ${JSON.stringify(record)}`);
  });
  const write: Parameters<typeof writeEach>[2] = async (application, opened, path) => {
    errors.length = 0;
    const window = await DrivenWorkbook.of(opened);
    for (const [index, name] of (await window.sheetNames()).slice(0, MOST_SHEETS).entries()) {
      await window.showSheet(index);
      // The notice of a workbook with pivot tables lies over its cells.
      await window.press("Escape");
      await window.screenshot(path.replace(/\.png$/, `-${index + 1}.png`));
      if (errors.length) return err(`${name}: ${errors.join("\n")}`);
    }
    const exported = await application.exportPdf(window, path.replace(/\.png$/, ".pdf"));
    return errors.length ? err(`the PDF: ${errors.join("\n")}`) : exported;
  };
  return writeEach(words, ".png", write, /\.xlsx$/i);
}

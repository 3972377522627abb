import { execFileSync } from "node:child_process";
import { DrivenPrintDialog, TestPrinter } from "@zorvy/main/testing";
import { err, ok } from "@zorvy/utils";
import { writeEach } from "./common/writeEach.ts";

/**
 * Prints every text document of a folder, and compares the printed text with the exported PDF: prints FROM TO
 * [NAME...].
 */
export default async function comparePrintedText(words: string[]): Promise<void> {
  const printer = new TestPrinter();
  await writeEach(words, ".pdf", async (application, window, path) => {
    await printer.start();
    const exported = await application.exportPdf(window, path);
    if (!exported.ok) return exported;
    const expected = pagesOf(path);
    await window.press("Mod+KeyP");
    await (await DrivenPrintDialog.find()).press("Return");
    const printed = pagesOf(await printer.takeJob(path));
    if (printed.length !== expected.length) return err(`${printed.length} pages are printed of ${expected.length}`);
    const differing = printed.findIndex((text, index) => text !== expected[index]);
    return differing < 0 ? ok() : err(`page ${differing + 1} has another text than in the export`);
  });
}

/** Returns the characters of each page in drawing order, because a printer rotates landscape pages. */
function pagesOf(path: string): string[] {
  const text = execFileSync("pdftotext", ["-raw", path, "-"], { encoding: "utf8", maxBuffer: 2 ** 28 });
  return text
    .split("\f")
    .slice(0, -1)
    .map((page) => page.replace(/\s/g, ""));
}

/*
 * Checks which content reaches the pages when a workbook is exported or printed, by reading the
 * finished PDF files back with command-line tools. One window goes through all steps: an export of
 * the original values, edits, an export and a print of the edited workbook, and finally both
 * outputs for a single selected cell. The print jobs are taken from a test printer that runs as
 * long as the tests do.
 */
import { execFileSync } from "node:child_process";
import { readdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { SheetOp } from "@zorvy/instructions";
import { unwrap } from "@zorvy/utils";
import { workbookFile } from "@zorvy/workbook/testing";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { DrivenApplication, DrivenPrintDialog, DrivenWorkbook, TestPrinter } from "./testing/index.ts";

const DOT = "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAAAAAA6fptVAAAACklEQVR4nGNoAAAAggCBd81ytgAAAABJRU5ErkJggg==";

/** The second sheet needs two pages, one below the other. */
const file = await workbookFile({
  sheets: {
    Доходы: '<sheetData><row r="1"><c r="A1" t="s"><v>0</v></c><c r="C1"><v>1</v></c></row></sheetData>',
    Расходы: '<sheetData><row r="1"><c r="A1"><v>2</v></c></row><row r="50"><c r="A50"><v>3</v></c></row></sheetData>',
  },
  strings: ["Выручка за год"],
});

/**
 * The tool ends every page with a form feed, so splitting leaves an empty piece after the last
 * page, which is cut off. For example, "7\n\f" becomes "7\n" and "", and the result is [["7"]].
 */
const pagesOf = (path: string) =>
  execFileSync("pdftotext", [path, "-"], { encoding: "utf8" })
    .split("\f")
    .slice(0, -1)
    .map((page) => page.trim().split(/\s*\n\s*/));

// The printer is only asked if no problem with windows was found, and either reason skips the
// tests.
describe.skipIf(findWindowProblem() ?? TestPrinter.whyUnavailable())("the pages of a workbook", () => {
  let application: DrivenApplication;
  const printer = new TestPrinter();

  beforeAll(async () => {
    application = await DrivenApplication.start();
    await printer.start();
  });
  afterAll(() => printer.stop());

  test("a PDF and a print contain the current values, also after an earlier export", async () => {
    const path = join(application.folder, "бюджет.xlsx");
    writeFileSync(path, file);
    const window = await DrivenWorkbook.of(unwrap(await application.open(path)));
    const exported = async (name: string) => {
      const target = join(application.folder, name);
      unwrap(await application.exportPdf(window, target));
      return pagesOf(target);
    };
    // This export comes before the edits on purpose: if its pages were kept and used again, the
    // next export would still contain "1" instead of "7".
    expect(await exported("раньше.pdf")).toEqual([["Выручка за год", "1"], ["2"], ["3"]]);
    await window.setNumber("C1", 7);
    const content = { t_: "embedded", contents: DOT };
    const asset = { id: "1", content, contentType: "image/png", contentExtension: "png" };
    // The cell refers to its picture by the name "dot", the same key under which the element is
    // stored by the operation before it.
    const pictured = { r: "E1", t: "e", v: { v_: "#VALUE!" }, zorvyVm: "dot" };
    await window.apply(
      {
        t: SheetOp.UpdateElement,
        path: ["zorvyRichData", "richData"],
        prop: "dot",
        v: { asset, name: "dot", index: 0 },
      },
      { t: SheetOp.UpdateCells, path: [0, 0, 4, 0, 4], rows: [{ r: 1, c: [pictured] }] },
    );
    // "#VALUE!" is missing here although it is the value of E1, so the picture has to appear in
    // its place.
    const expected = [["Выручка за год", "7"], ["2"], ["3"]];
    expect(await exported("теперь.pdf")).toEqual(expected);

    await window.press("Mod+KeyP");
    await window.click("[data-testid=print-pages]:enabled");
    await (await DrivenPrintDialog.find()).press("Return");
    const printed = await printer.takeJob(join(application.folder, "на бумаге.pdf"));
    expect(pagesOf(printed)).toEqual(expected);
    // Text alone wouldn't show that the picture arrived. The pattern looks for a line of the image
    // list with page 1, number 0 and the type "image".
    for (const pdf of [join(application.folder, "теперь.pdf"), printed]) {
      expect(execFileSync("pdfimages", ["-list", pdf], { encoding: "utf8" })).toMatch(/^ +1 +0 image/m);
    }

    // Only the selected cells may be printed, because the others can be confidential.
    const chooseCells = async () => {
      await window.click(await window.centerOf("C1"));
      // The printer can receive the last pages before the window is informed.
      await window.find("[data-action=print]:enabled");
      await window.press("Mod+KeyP");
      await window.click("[data-testid=selection]");
    };
    // The path is set before the button is clicked, because the saved file is expected there.
    application.chosenPath = join(application.folder, "ячейка.pdf");
    await chooseCells();
    await window.click("[data-testid=print-save-pdf]:enabled");
    // The click can return before the file exists, so the folder is read repeatedly until its name
    // appears.
    await expect.poll(() => readdirSync(application.folder)).toContain("ячейка.pdf");
    expect(pagesOf(application.chosenPath)).toEqual([["7"]]);
    await chooseCells();
    await window.click("[data-testid=print-pages]:enabled");
    await (await DrivenPrintDialog.find()).press("Return");
    expect(pagesOf(await printer.takeJob(join(application.folder, "ячейка на бумаге.pdf")))).toEqual([["7"]]);
    expect(application.errors).toEqual([]);
  });
});

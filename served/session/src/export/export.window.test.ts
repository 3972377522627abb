/*
 * Exports and prints documents in real windows from a test server whose export results are made up
 * by the tests. The first test follows downloading, PDF export and printing of an edited text
 * document to the contents that the user would get. The second checks which pages of a workbook
 * the print dialog requests from the server.
 */
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { DrivenDocument, DrivenWorkbook, makeDocument } from "@zorvy/main/testing";
import { workbookFile } from "@zorvy/workbook/testing";
import { afterAll, afterEach, beforeAll, describe, expect, test } from "vitest";
import { TestSite } from "../testing/index.ts";

const PDF = `%PDF-1.4
1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj
2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1>>endobj
3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 200 200]>>endobj
trailer<</Root 1 0 R>>
%%EOF`;

const ANNA = { id: 1, name: "Анна", canEdit: true };

describe.skipIf(findWindowProblem())("a document on a server", () => {
  let site: TestSite;
  beforeAll(async () => {
    site = await TestSite.start();
  });
  afterAll(() => site.close());
  afterEach(() => site.closeWindows());

  test("is exported and printed from the server's version", async () => {
    const file = await site.share("договор.docx", makeDocument(["Стороны"]), { editing: "crdt" });
    // Any format but PDF yields the edits that the server has at that moment, so the downloaded
    // file shows whether the export waited for them.
    site.server.makeExport = async ({ bundles }, format) =>
      new Blob([format === "PDF" ? PDF : JSON.stringify(bundles)]);
    const window = await DrivenDocument.of(await site.open(file, ANNA));
    // The page hands over a file by clicking a link. The replacement records the link's file name
    // and contents instead, and adds the entry only once the contents are read.
    await window.evaluate(`(() => {
      window.handedOver = [];
      HTMLAnchorElement.prototype.click = async function () {
        const response = await fetch(this.href);
        handedOver.push([this.download, await response.text()]);
      };
    })()`);
    await window.select("Стороны|");
    await window.type(" договора");
    await window.choose("file", "download");
    const handedOver = (index: number) => window.waitFor<[string, string]>(`handedOver[${index}]`);
    expect(await handedOver(0)).toEqual(["договор.docx", JSON.stringify(file.document.bundles)]);
    // Rules out that the comparison above succeeded with two empty lists.
    expect(file.document.bundles).not.toEqual([]);
    await window.choose("file", "exportPdf");
    expect(await handedOver(1)).toEqual(["договор.pdf", PDF]);
    await window.choose("file", "print");
    const address = await window.waitFor<string>(`document.getElementById("print-frame")?.src`);
    // The address is fetched inside the window, where the print frame uses it.
    expect(await window.evaluate(`fetch("${address}").then((response) => response.text())`)).toBe(PDF);
  });

  test("is printed with the pages of a workbook that the user has seen in the preview", async () => {
    const rows = `<row r="1"><c r="A1"><v>7</v></c></row>`;
    const content = await workbookFile({ sheets: { Data: `<sheetData>${rows}</sheetData>` } });
    const file = await site.share("бюджет.xlsx", content);
    const asked: any[] = [];
    const { export: makeExport } = site.server.handlers;
    // Records the request's body and passes the call on to the usual handler, so the export still
    // completes.
    site.server.handlers.export = (call) => {
      asked.push(call.body);
      return makeExport!(call);
    };
    site.server.makeExport = async () => new Blob([PDF]);
    const window = await DrivenWorkbook.of(await site.open(file, ANNA));
    await window.choose("file", "print");
    await window.click("[data-testid=print-pages]");
    // The frame gets its address only after the export, so the request has been recorded by then.
    await window.waitFor(`document.getElementById("print-frame")?.src`);
    // The list has one element, so a second export request would fail the test as well.
    expect(asked).toMatchObject([{ choices: {}, pages: [{ path: [0, 0, 0, 0, 0] }] }]);
  });
});

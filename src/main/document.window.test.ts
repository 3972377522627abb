/*
 * Checks saving, recovery from killed processes and the refusal of bad files, all in one
 * application. Good documents make a round trip: they are written to its folder, opened, saved
 * under another name and read back from the archive. Bad ones are judged by the error message they
 * cause and by the number of windows left afterwards.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { app } from "@zorvy/desktop-shell";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { strFromU8, unzipSync, zipSync } from "fflate";
import { assert, beforeAll, describe, expect, test } from "vitest";
import { DrivenApplication, makeDocument } from "./testing/index.ts";
import { killRenderers, killWorkers } from "./testing/processes.ts";

describe.skipIf(findWindowProblem())("the application with a document", () => {
  let application: DrivenApplication;

  beforeAll(async () => {
    application = await DrivenApplication.start();
  });

  test("a new document is saved at the path that the user has chosen", async () => {
    const target = join(application.folder, "новый.docx");
    expect(await application.saveAs(await application.create(), target)).toMatchObject({ ok: true });
    expect(textOf(target)).toEqual([]);
  });

  test("a renderer writes all the text of its file to another one", async () => {
    const source = join(application.folder, "отчёт.docx");
    writeFileSync(source, makeDocument(["Первый абзац", "Второй абзац"]));
    const opened = await application.open(source);
    assert(opened.ok);
    const target = join(application.folder, "копия.docx");
    expect(await application.saveAs(opened.payload, target)).toMatchObject({ ok: true });
    expect(textOf(target)).toEqual(["Первый абзац", "Второй абзац"]);
  });

  test("a document survives crashes of its window's processes", async () => {
    const source = join(application.folder, "договор.docx");
    writeFileSync(source, makeDocument(["Стороны"]));
    const opened = await application.open(source);
    assert(opened.ok);
    const window = opened.payload;
    // Both kinds of process die before the save, so the text can reach the new file only if the
    // window recovers from that.
    await killWorkers();
    await killRenderers(window);
    // A different path, so the untouched source can't be mistaken for a successful save.
    const target = join(application.folder, "тот же.docx");
    expect(await application.saveAs(window, target)).toMatchObject({ ok: true });
    expect(textOf(target)).toEqual(["Стороны"]);
  });

  const whole = makeDocument(["Текст"]);
  // A ZIP archive keeps its directory at the end, so the first 200 bytes lack it. The second row
  // keeps all the valid parts and adds one entry whose path leads upwards.
  test.each([
    ["that was truncated", whole.subarray(0, 200), "Файл повреждён"],
    ["with a path outside the archive", zipSync({ ...unzipSync(whole), "../x": whole }), "Файл повреждён"],
    ["with a damaged spreadsheet", zipSync({ "xl/workbook.xml": new Uint8Array(1) }), "Файл повреждён"],
    ["in the old format", Buffer.from("d0cf11e0a1b11ae1", "hex"), "старом формате"],
  ])("a file %s is refused with an error message, and the other windows stay open", async (name, bytes, words) => {
    // All rows get the same extension, even the spreadsheet, so the message depends on the bytes
    // and not on the file type in the name.
    const path = join(application.folder, `${name}.docx`);
    writeFileSync(path, bytes);
    const windows = app.windows();
    await application.open(path);
    // Taking the messages out of the list keeps the error of one row from satisfying the next.
    await expect.poll(() => application.errors.splice(0)).toContainEqual(expect.stringContaining(words));
    // Polled, because a window that appears during the attempt may need a moment to close.
    await expect.poll(() => app.windows().length).toBe(windows.length);
  });
});

/**
 * The callbacks above run after the module has been evaluated, so this constant is set by then.
 */
const textOf = (path: string) => {
  const text = strFromU8(unzipSync(readFileSync(path))["word/document.xml"]!);
  return [...text.matchAll(/<w:t[^>]*>(.*?)<\/w:t>/g)].map(([, text]) => text);
};

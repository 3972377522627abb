/*
 * Saves documents from a running application and reads their text back out of the written
 * archives. One application serves both tests: the first uses the window that is open after the
 * start, the second opens a file of its own.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { whyNoWindows } from "@zorvy/desktop-shell/testing";
import { strFromU8, unzipSync } from "fflate";
import { assert, beforeAll, describe, expect, test } from "vitest";
import { DrivenApplication, makeDocument } from "./testing/index.ts";

describe.skipIf(whyNoWindows())("the application, with a document", { timeout: 120_000 }, () => {
  let application: DrivenApplication;

  beforeAll(async () => {
    application = await DrivenApplication.start();
  }, 180_000);

  test("a new document is saved where the user wants it", async () => {
    const target = join(application.folder, "новый.docx");
    expect(await application.saveAs(application.windows[0]!, target)).toMatchObject({ ok: true });
    expect(textOf(target)).toEqual([]);
  });

  test("a page writes all the text of its file into another one", async () => {
    const source = join(application.folder, "отчёт.docx");
    writeFileSync(source, makeDocument(["Первый абзац", "Второй абзац"]));
    const opened = await application.open(source);
    // Also narrows the type, so that the payload can be used below.
    assert(opened.ok);
    const target = join(application.folder, "копия.docx");
    expect(await application.saveAs(opened.payload, target)).toMatchObject({ ok: true });
    expect(textOf(target)).toEqual(["Первый абзац", "Второй абзац"]);
  });
});

/**
 * Declared after the tests that use it, which works because their callbacks run once the module
 * has been evaluated.
 */
const textOf = (path: string) => {
  const text = strFromU8(unzipSync(readFileSync(path))["word/document.xml"]!);
  // Gives one string per text element, not per paragraph; a document without text gives an empty
  // list.
  return [...text.matchAll(/<w:t[^>]*>(.*?)<\/w:t>/g)].map(([, text]) => text);
};

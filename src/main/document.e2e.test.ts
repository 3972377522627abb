import { mkdtempSync, readFileSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { startApplication } from "@zorvy/desktop";
import { app, dialogs, type Window } from "@zorvy/desktop-shell";
import { prepareDesktop, whyNoWindows } from "@zorvy/desktop-shell/testing";
import { strFromU8, strToU8, unzipSync, zipSync } from "fflate";
import { build } from "vite";
import { beforeAll, describe, expect, test, vi } from "vitest";
import { config } from "./config.ts";

const root = join(import.meta.dirname, "../..");

describe.skipIf(whyNoWindows())("the application, with a document", { timeout: 30_000 }, () => {
  const folder = mkdtempSync(join(tmpdir(), "documents-"));

  beforeAll(async () => {
    vi.spyOn(console, "info").mockImplementation(() => {});
    const built = join(root, "node_modules/.cache/test-application");
    const buildInto = (name: string, configFile: string, ssr?: string) =>
      build({
        configFile: join(root, "scripts/build", configFile),
        logLevel: "error",
        build: { ssr, outDir: join(built, name), emptyOutDir: true },
      });
    await Promise.all([
      buildInto("renderer", "pages.config.ts"),
      buildInto("main", "node.config.ts", join(root, "src/conversion/conversion.ts")),
    ]);
    prepareDesktop();
    app.pageFolder = join(built, "renderer");
    process.argv.length = 2;
    await startApplication({ ...config, fileConversionEntry: join(built, "main/conversion.js") });
  }, 60_000);

  test("a new document is saved where the user wants it", async () => {
    const [window] = app.windows();
    await vi.waitFor(async () => expect(await readText(window!)).toEqual([""]), 15_000);
    const target = join(folder, "новый.docx");
    vi.spyOn(dialogs, "saveFile").mockResolvedValueOnce(target);
    await press(window!, "KeyS");
    await vi.waitFor(() => expect(window!.title()).toBe("новый"), 10_000);
    expect(textOf(target)).toEqual([]);
  });

  test("a page shows the text of its file, and writes all of it into another one", async () => {
    const source = join(folder, "отчёт.docx");
    writeFileSync(source, makeDocument("Первый абзац", "Второй абзац"));
    vi.spyOn(dialogs, "openFile").mockResolvedValueOnce(source);
    await press(app.windows()[0]!, "KeyO");
    await vi.waitFor(() => expect(app.windows()).toHaveLength(2));
    const window = app.windows()[1]!;
    await vi.waitFor(async () => expect(await readText(window)).toEqual(["Первый абзац", "Второй абзац"]), 15_000);

    const target = join(folder, "копия.docx");
    vi.spyOn(dialogs, "saveFile").mockResolvedValueOnce(target);
    await press(window, "KeyS", { shiftKey: true });
    await vi.waitFor(() => expect(window.title()).toBe("копия"), 10_000);
    expect(textOf(target)).toEqual(["Первый абзац", "Второй абзац"]);
  });
});

const readText = ({ page }: Window) =>
  page.mainFrame.evaluate(`[...document.querySelectorAll("article p")].map((paragraph) => paragraph.textContent)`);

const press = ({ page }: Window, code: string, keys: KeyboardEventInit = {}) => {
  const event = { ctrlKey: true, ...keys, code };
  return page.mainFrame.evaluate(`dispatchEvent(new KeyboardEvent("keydown", ${JSON.stringify(event)}))`);
};

const textOf = (path: string) => {
  const text = strFromU8(unzipSync(readFileSync(path))["word/document.xml"]!);
  return [...text.matchAll(/<w:t[^>]*>(.*?)<\/w:t>/g)].map(([, text]) => text);
};

function makeDocument(...paragraphs: string[]): Uint8Array {
  const type = "application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml";
  const relationship = "http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument";
  const body = paragraphs.map((text) => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`).join("");
  const parts = {
    "[Content_Types].xml": `<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Override PartName="/word/document.xml" ContentType="${type}"/></Types>`,
    "_rels/.rels": `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="r1" Type="${relationship}" Target="word/document.xml"/></Relationships>`,
    "word/document.xml": `<w:document xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"><w:body>${body}</w:body></w:document>`,
  };
  return zipSync(Object.fromEntries(Object.entries(parts).map(([path, text]) => [path, strToU8(text)])));
}

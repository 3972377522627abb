/*
 * Starts one build with sign-in addresses, a usage counter and help links but no conversion
 * worker, and checks what the counter receives, which addresses the help opens and how support
 * reports are saved. The tests share the application and the document opened in `beforeAll`, and
 * read messages to the user from `application.complaints`, taking them out with `pop`. The first
 * test counts the hits since the launch, so opening another document before it would break it.
 */
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { app, system } from "@zorvy/desktop-shell";
import { TestCounter, whyNoWindows } from "@zorvy/desktop-shell/testing";
import { unwrap } from "@zorvy/utils";
import { strFromU8, unzipSync } from "fflate";
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import { withBuildValues } from "./buildValues.ts";
import { config } from "./config.ts";
import { DrivenApplication, type DrivenWindow, makeDocument, packBody } from "./testing/index.ts";

describe.skipIf(whyNoWindows())("a cloud-connected build with addresses, and without a worker", () => {
  let application: DrivenApplication;
  let counter: TestCounter;
  let window: DrivenWindow;

  beforeAll(async () => {
    counter = await TestCounter.start();
    // Nothing may wait for it.
    counter.status = undefined;
    // The application must consider itself online even on a computer without a network.
    vi.spyOn(system, "isOnline").mockReturnValue(true);
    const origin = "https://account.invalid";
    const origins = { oauthOrigin: origin, idoraOrigin: origin, userInfoOrigin: origin, cloudApiOrigin: origin };
    const built = withBuildValues(config, {
      version: "1.2.3",
      commit: "0123456789abcdef0123",
      deployment: "saas",
      auth: { public: { clientId: "client", ...origins } },
      counter: counter.address,
      addresses: {
        help: { document: "https://help.invalid/text" },
        troubleshooting: "https://help.invalid/{language}",
      },
    });
    application = await DrivenApplication.start({ ...built, fileConversionEntry: undefined });
    // The exact comparison of the hits in the first test shows that neither this name nor this
    // text is sent.
    const path = join(application.folder, "тайна.docx");
    writeFileSync(path, makeDocument(["Секрет"]));
    window = unwrap(await application.open(path));
  });
  afterAll(() => counter.close());

  test("a file is opened and saved, and the counter hears of that without learning of the file", async () => {
    const target = join(application.folder, "копия.docx");
    // Answers the save dialog in advance.
    application.chosenPath = target;
    await window.choose("file", "saveAs");
    await expect.poll(() => strFromU8(unzipSync(readFileSync(target))["word/document.xml"]!)).toContain("Секрет");

    const App = { Version: "1.2.3", OSFamily: "Linux", OSVersion: expect.any(String) };
    // Subtracting booleans puts page views, which count as 1, before events, which count as 0, so
    // arrival order doesn't matter.
    const hitsOf = (path: string) =>
      counter.hits
        .filter(({ page }) => page === `/desktop/${path}`)
        .map(({ isPageView, params }) => [isPageView, params])
        .sort(([a], [b]) => b - a);
    // The total of two, one and two hits is awaited first, since the comparisons after it don't
    // retry.
    await expect.poll(() => counter.hits.length).toBe(5);
    expect(hitsOf("launch")).toEqual([
      [true, { Desktop: { App } }],
      [false, { __tqu: { Desktop: { App } } }],
    ]);
    expect(hitsOf("hub")).toEqual([[true, { Desktop: { Hub: { Page: { desktop: "App_action" } } } }]]);
    expect(hitsOf("document")).toEqual([
      [true, { Desktop: { DE: { Page: { desktop: { docx: "App_action" } } } } }],
      [false, { Desktop: { DE: { Save: { File_save_as: { Click: "Menu" } } } } }],
    ]);
    // A set of size one means that the hits share the same user.
    expect(new Set(counter.hits.map(({ user }) => user)).size).toBe(1);
  });

  test("the counter hears of a document with content that can't be edited", async () => {
    const path = join(application.folder, "рисунок.docx");
    // `w:pict` is content that the application opens but reports as not editable.
    writeFileSync(path, packBody("<w:p><w:r><w:pict/></w:r></w:p>"));
    const opened = unwrap(await application.open(path));
    await expect
      .poll(() => counter.hits.map(({ params }) => params))
      .toContainEqual({ Desktop: { DE: { Unsupported: { Unsupported: { Popup: "App_action" } } } } });
    await opened.close();
  });

  test("the help leads to the addresses that the build has, and to the version", async () => {
    // Addresses are recorded here instead of being opened in the system's browser.
    const opened = vi.spyOn(system, "openExternal").mockResolvedValue();
    await window.choose("help", "openHelp");
    await window.choose("help", "reportProblem");
    await expect.poll(() => opened.mock.calls.flat()).toEqual(["https://help.invalid/text", "https://help.invalid/ru"]);
    const { startWindow } = application;
    expect(await startWindow.textOf('[data-testid="report-problem"]')).toBe("Сообщить о проблеме");
    // Help is configured for documents alone, so the start window has no item for it.
    expect(await startWindow.textOf('[data-testid="help"]')).toBeUndefined();

    await window.choose("help", "showAbout");
    // The message shows the first 14 of the commit's 20 digits.
    await expect.poll(() => application.complaints.pop()).toMatch(/Версия: 1\.2\.3\n.*Коммит: 0123456789abcd$/s);
  });

  test("both windows save a report, and say when that fails", async () => {
    mkdirSync(app.path("logs"), { recursive: true });
    writeFileSync(join(app.path("logs"), "main.old.log"), "earlier");
    // The chosen name lacks an extension, and `.zip` is added to it.
    application.chosenPath = join(application.folder, "отчёт");
    await window.choose("help", "saveSupportReport");
    await expect.poll(() => application.complaints.pop()).toContain("успешно сохранён");
    const report = unzipSync(readFileSync(`${application.chosenPath}.zip`));
    expect(strFromU8(report["main.old.log"]!)).toBe("earlier");

    // A folder that doesn't exist makes the writing fail.
    application.chosenPath = join(application.folder, "нет такой папки/отчёт.zip");
    await application.startWindow.evaluate(`document.querySelector('[data-testid="save-report"]').click()`);
    await expect.poll(() => application.complaints.pop()).toContain("Не удалось сохранить отчёт");
  });
});

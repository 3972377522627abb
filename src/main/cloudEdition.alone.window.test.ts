/*
 * Runs a build that has sign-in, a usage counter, a formula server and help addresses, but no
 * conversion worker, against local test servers. `beforeAll` puts the mocks in place before the
 * application starts, then skips the sign-in and opens the document whose `window` the tests about
 * saving, help and reports share. The workbook tests replace `formulaServer.routes` with handlers
 * over local variables, so a test can change the server's answers while its workbook is open. The
 * test that expects an exact number of hits has to come first.
 */
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { app, system } from "@zorvy/desktop-shell";
import { findWindowProblem, shareRendererProcess, TestCounter } from "@zorvy/desktop-shell/testing";
import { strFromU8, unzipSync } from "fflate";
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import { withBuildValues } from "./buildValues.ts";
import { config } from "./config.ts";
import { DrivenApplication, type DrivenWindow, DrivenWorkbook, makeDocument, packBody } from "./testing/index.ts";
import { TestFormulaServer } from "./testing/TestFormulaServer.ts";

describe.skipIf(findWindowProblem())("a build for the cloud, with addresses and without a conversion worker", () => {
  let application: DrivenApplication;
  let counter: TestCounter;
  const formulaServer = new TestFormulaServer();
  let window: DrivenWindow;

  beforeAll(async () => {
    counter = await TestCounter.start();
    // The application must not wait for the counter.
    counter.status = undefined;
    // On a busy computer, the counter can take longer to respond than the application would wait.
    vi.spyOn(AbortSignal, "timeout").mockImplementation(() => new AbortController().signal);
    vi.spyOn(system, "isOnline").mockReturnValue(true);
    // Names under `.invalid` are reserved and don't resolve, so sign-in requests can't reach a
    // real service.
    const origin = "https://account.invalid";
    const origins = {
      oauthOrigin: origin,
      idoraOrigin: origin,
      userInfoOrigin: origin,
      cloudApiOrigin: origin,
      avatarOrigin: origin,
      ssoOrigin: origin,
    };
    const built = withBuildValues(config, {
      version: "1.2.3",
      commit: "0123456789abcdef0123",
      deployment: "saas",
      auth: { public: { clientId: "client", ...origins } },
      counter: counter.address,
      formulaServer: await formulaServer.start(),
      addresses: {
        help: { document: "https://help.invalid/text" },
        troubleshooting: "https://help.invalid/{language}",
      },
    });
    shareRendererProcess();
    application = await DrivenApplication.start({ ...built, fileConversionEntry: undefined });
    await application.startWindow.click("[data-testid=skip-sign-in]");
    window = await application.openFile("тайна.docx", makeDocument(["Секрет"]));
  });
  afterAll(() => {
    counter.close();
    formulaServer.close();
  });

  test("a file is opened and saved, and the counter is informed without any data about the file", async () => {
    const target = join(application.folder, "копия.docx");
    // Stands in for the user's choice in the save dialog, so it must be set before the command is
    // chosen.
    application.chosenPath = target;
    await window.choose("file", "saveAs");
    // The file may not exist or may be incomplete at first; `expect.poll` also retries when the
    // callback throws.
    await expect.poll(() => strFromU8(unzipSync(readFileSync(target))["word/document.xml"]!)).toContain("Секрет");

    const App = { Version: "1.2.3", OSFamily: "Linux", OSVersion: expect.any(String) };
    // Hits of the same page are put in a fixed order whatever order they arrived in: `b - a` is 1
    // when an event is compared with a page view, which moves the page view to the front.
    const hitsOf = (path: string) =>
      counter.hits
        .filter(({ page }) => page === `/desktop/${path}`)
        .map(({ isPageView, params }) => [isPageView, params])
        .sort(([a], [b]) => b - a);
    // Two hits for the launch, one for the hub and two for the document. Documents opened by later
    // tests add more, so this total holds only at this point.
    await expect.poll(() => counter.hits.length).toBe(5);
    expect(hitsOf("launch")).toEqual([
      [true, { Desktop: { App } }],
      [false, { __tqu: { Desktop: { App } } }],
    ]);
    expect(hitsOf("hub")).toEqual([[true, { Desktop: { Hub: { Page: { desktop: "App_action" } } } }]]);
    expect(hitsOf("document")).toEqual([
      [true, { Desktop: { DE: { Page: { desktop: { docx: "App_action" } } } } }],
      [false, { Desktop: { DE: { Save: { File_save_as: { Click: { Menu: "User_action" } } } } } }],
    ]);
    expect(new Set(counter.hits.map(({ user }) => user)).size).toBe(1);
  });

  test("the counter is informed about a document with content that can't be edited", async () => {
    const opened = await application.openFile("рисунок.docx", packBody("<w:p><w:r><w:pict/></w:r></w:p>"));
    await expect
      .poll(() => counter.hits.map(({ params }) => params))
      .toContainEqual({ Desktop: { DE: { Unsupported: { Unsupported: { Popup: "App_action" } } } } });
    await opened.close();
  });

  test("the help menu opens the addresses of the build and shows its version", async () => {
    // The mock keeps a browser from being opened and records the addresses. The second one comes
    // from the template, with `{language}` replaced by `ru`.
    const opened = vi.spyOn(system, "openExternal").mockResolvedValue();
    await window.choose("help", "openHelp");
    await window.choose("help", "reportProblem");
    await expect.poll(() => opened.mock.calls.flat()).toEqual(["https://help.invalid/text", "https://help.invalid/ru"]);
    const { startWindow } = application;
    expect(await startWindow.textOf('[data-testid="report-problem"]')).toBe("Сообщить о проблеме");
    // The build has a help address for documents but none for the start window, so that window
    // shows no help item.
    expect(await startWindow.textOf('[data-testid="help"]')).toBeUndefined();

    await window.choose("help", "showAbout");
    // The 20 digits of the commit are cut to 14. The `s` flag lets `.*` run over line breaks
    // between the two values.
    await expect.poll(() => application.errors.pop()).toMatch(/Версия: 1\.2\.3\n.*Коммит: 0123456789abcd$/s);
  });

  test("both windows save a report, and show an error if that fails", async () => {
    mkdirSync(app.path("logs"), { recursive: true });
    writeFileSync(join(app.path("logs"), "main.old.log"), "earlier");
    // The name has no extension; the report is then found under the same name with `.zip`.
    application.chosenPath = join(application.folder, "отчёт");
    await window.choose("help", "saveSupportReport");
    await expect.poll(() => application.errors.pop()).toContain("успешно сохранён");
    const report = unzipSync(readFileSync(`${application.chosenPath}.zip`));
    expect(strFromU8(report["main.old.log"]!)).toBe("earlier");

    // The folder doesn't exist, so writing the report fails.
    application.chosenPath = join(application.folder, "нет такой папки/отчёт.zip");
    // Matches the button only while it is enabled, since a click on a disabled one would do
    // nothing.
    const button = `document.querySelector('[data-testid="save-report"]:not([aria-disabled="true"], :disabled)')`;
    await application.startWindow.waitFor(`!!${button}`);
    await application.startWindow.evaluate(`${button}.click()`);
    await expect.poll(() => application.errors.pop()).toContain("Не удалось сохранить отчёт");
  });

  const valuesOf = async (workbook: DrivenWorkbook, ...addresses: string[]) =>
    Promise.all(addresses.map((address) => workbook.displayedText(address)));
  const enter = async (workbook: DrivenWorkbook, address: string, text: string) => {
    await workbook.click(await workbook.centerOf(address));
    await workbook.type(`${text}\n`);
  };
  const expectCard = async (workbook: DrivenWorkbook, address: string, text: string) => {
    await workbook.hover(await workbook.centerOf(address));
    await expect.poll(() => workbook.textOf("[data-testid=outside-error]")).toContain(text);
  };

  test("a workbook imports a range of another one, receives its changes, and keeps the values after it is unlinked", async () => {
    // The test server's copy of the source range: downloads read it and updates write to it.
    const prices = [
      ["Хлеб", "45"],
      ["Сыр", "640"],
    ];
    let isGranted = false;
    const sourceIds = new Set<string>();
    // Access starts out missing; asking for a token grants it, and the status then changes to
    // available. The address "self" is answered as a workbook that imports from itself.
    formulaServer.routes = {
      "range/incoming": () => ["Лист1!A1:B2"],
      "range/status": (url) =>
        url === "self"
          ? { status: "failed", error: "self-reference" }
          : { status: isGranted ? "available" : "awaiting-access", url: "https://files.invalid/цены" },
      "range/token": () => {
        isGranted = true;
        return { isOk: true };
      },
      "range/snapshot/download": ({ ranges }) => {
        // The first column is sent as strings and the second as numbers: `at` is 0 for "Хлеб" and
        // 1 for "45".
        const cells = prices.map((row) => row.map((value, at) => ({ value, valueType: at ? "n" : "str" })));
        return Object.fromEntries(ranges.map((range: string) => [range, { cells }]));
      },
      update({ rangeBundles }, document) {
        sourceIds.add(document);
        // Row and column count from zero: B1 is row 0 and column 1, so 50 replaces "45" in
        // `prices[0][1]`.
        for (const { row, col, value } of rangeBundles["Лист1!A1:B2"][0].cells) prices[row]![col] = value;
      },
    };
    const workbook = await DrivenWorkbook.of(await application.create("XLS"));
    await enter(workbook, "D1", '=IMPORTRANGE("цены";"Лист1!A1:B2")');
    await enter(workbook, "G1", '=IMPORTRANGE("self";"A1")');
    await expectCard(workbook, "G1", "из самой себя");
    await expectCard(workbook, "D1", "Нужен доступ");
    await workbook.click("[data-testid=remedy]");
    await expect.poll(() => valuesOf(workbook, "D1", "E1", "D2", "E2")).toEqual(["Хлеб", "45", "Сыр", "640"]);

    const source = await DrivenWorkbook.of(await application.create("XLS"));
    // The source must report the result of the formula, 50, and not its text.
    await enter(source, "B1", "=40+10");
    await expect.poll(() => prices[0]).toEqual(["Хлеб", "50"]);
    await source.close();

    await workbook.choose("data", "ShowLinkedFiles");
    await workbook.click("[data-testid=linked-file] [aria-pressed]");
    await workbook.click(`[data-testid=linked-file]:has([title*="цены"]) [data-testid=update-file]:enabled`);
    await expect.poll(() => valuesOf(workbook, "E1")).toEqual(["50"]);
    await workbook.click("[data-testid=unlink-all]");
    // Unlinking removes the formula but leaves its last values as plain cells, and undoing it
    // brings the formula back.
    await expect.poll(async () => (await workbook.cell("D1"))?.f).toBeUndefined();
    expect(await valuesOf(workbook, "D1", "E1", "D2", "E2")).toEqual(["Хлеб", "50", "Сыр", "640"]);
    await workbook.press("Mod+KeyZ");
    expect((await workbook.cell("D1"))!.f).toBeDefined();
    await workbook.close();
  });

  test("an AI formula shows its answer, and the cell's card explains an error", async () => {
    // The handler reads this variable at each request, so assigning new rows changes the answer of
    // the next run.
    let rows = [
      ["Город", "Жители"],
      ["Казань", "1,3 млн"],
    ];
    const ratings: unknown[] = [];
    // A prompt listed here gets its number instead of an answer; other prompts get `rows`.
    const refusals: Record<string, number> = { вход: 401, лимит: 402, нет: 404 };
    // Months count from zero in `Date`, so the limit resets on 9 May at 07:30 local time, the text
    // that the card for "лимит" must show.
    formulaServer.routes = {
      "ai/formula/v2/send": ({ id, prompt }) => refusals[prompt] ?? { id, status: "done", rows },
      "ai/formula/limits": () => ({ resetAt: new Date(2030, 4, 9, 7, 30).getTime() }),
      "ai/formula/rate": (rating) => void ratings.push(rating),
    };
    const workbook = await DrivenWorkbook.of(await application.create("XLS"));
    await workbook.click(await workbook.centerOf("B2"));
    await workbook.type("=");
    await workbook.find("[data-testid=ai-prompt]");
    // Users who close the prompt may still want it for the next formula.
    await workbook.press("Escape", "Backspace");
    await workbook.type("=");
    await workbook.find("[data-testid=ai-prompt]");
    await workbook.type("\tТаблица городов\n");
    await expect.poll(() => valuesOf(workbook, "B2", "C3")).toEqual(["Город", "1,3 млн"]);

    rows = [["Один ответ"]];
    await workbook.click(await workbook.centerOf("B2"));
    await workbook.click("[data-testid=ai-toolbar] [data-action=RunAiAgain]");
    // The new answer has one cell, so C3, filled by the former two-by-two answer, must become
    // empty.
    await expect.poll(() => valuesOf(workbook, "B2", "C3")).toEqual(["Один ответ", ""]);
    await workbook.click("[data-testid=ai-toolbar] [data-action=LikeAiAnswer]");
    await expect.poll(() => ratings).toMatchObject([{ isLiked: true }]);

    const texts = { вход: "Войдите в аккаунт", лимит: "9 мая в 07:30", нет: "недоступен" };
    for (const [prompt, text] of Object.entries(texts)) {
      await enter(workbook, "B8", `=AI("${prompt}")`);
      await expectCard(workbook, "B8", text);
    }
    await workbook.close();
  });
});

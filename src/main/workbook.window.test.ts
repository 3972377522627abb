/*
 * Drives the application with real workbook files and checks both the page and what is written to
 * disk. Most tests place a file, open it in a window, edit it through keys and clicks, save, and
 * read the XML parts of the result. Others kill workers or renderers and follow the recovery
 * copies, or open damaged files and expect a message. All tests share one application and its
 * folder, so they use different file names and close the windows that they open.
 */
import { readFileSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { autoRecoverManager } from "@zorvy/desktop/testing";
import { app, dialogs } from "@zorvy/desktop-shell";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { unwrap, withResolvers } from "@zorvy/utils";
import { workbookFile } from "@zorvy/workbook/testing";
import { strFromU8, strToU8, unzipSync, zipSync } from "fflate";
import { beforeAll, describe, expect, test, vi } from "vitest";
import { DrivenApplication, DrivenWorkbook, findRecoveryCopies, makeDocument, waitFor } from "./testing/index.ts";
import { killRenderers, killWorkers } from "./testing/processes.ts";

const sheet = (value: number) => `<sheetData><row r="1"><c r="A1"><v>${value}</v></c></row></sheetData>`;
const budget = await workbookFile({ sheets: { Доходы: sheet(1), Расходы: sheet(2) } });

const partsOf = (path: string) => unzipSync(readFileSync(path));
/**
 * Returns the stored values of the first sheet in the order of the file, as text. Cells without a
 * value leave no gap, so an index is only a column while the row is complete.
 */
const valuesIn = (path: string) =>
  [...strFromU8(partsOf(path)["xl/worksheets/sheet1.xml"]!).matchAll(/<v>(.*?)<\/v>/g)].map(([, value]) => value);
const idIn = (path: string) => /docId [^>]*"(\{.+?\})"/.exec(strFromU8(partsOf(path)["xl/workbook.xml"]!))![1];
/**
 * A changed document has a mark in parentheses at the end of its title, so no test file may have a
 * name that ends with one.
 */
const isDirty = ({ window }: DrivenWorkbook) => window.title().endsWith(")");

describe.skipIf(findWindowProblem())("the application with a workbook", () => {
  let application: DrivenApplication;

  beforeAll(async () => {
    application = await DrivenApplication.start();
  });

  function place(name: string, bytes: Uint8Array): string {
    const path = join(application.folder, name);
    writeFileSync(path, bytes);
    return path;
  }

  const open = async (path: string) => DrivenWorkbook.of(unwrap(await application.open(path)));

  async function save(window: DrivenWorkbook): Promise<void> {
    // An edit reaches the title with a delay. Without this wait, the clean title from before the
    // edit would pass for a finished save.
    await waitFor("the change", () => isDirty(window));
    await window.press("Mod+KeyS");
    await waitFor("the save", () => !isDirty(window));
  }

  test("a build without a server sends no requests for formulas with external results, and keeps the results", async () => {
    // The first formula refers to B1, so the edit below affects it. Its stored result and that of
    // the import must still be the same in the saved file.
    const answered = `<sheetData><row r="1">
      <c r="A1" t="str"><f>IFERROR(__xludf.ZORVY_AI("ELVANIPRO(""Итог"",B1)"),"Прибыль")</f><v>Прибыль</v></c>
      <c r="B1"><v>1</v></c>
      <c r="C1"><f>IFERROR(__xludf.ZORVY_IMPORTRANGE("IMPORTRANGE(""цены"",""A1"")",""),45)</f><v>45</v></c>
    </row></sheetData>`;
    const path = place("ответы.xlsx", await workbookFile({ sheets: { Лист1: answered } }));
    // The spy is set before the file is opened, so requests during opening would be noticed too.
    const requests = vi.spyOn(globalThis, "fetch");
    const window = await open(path);
    await window.setNumber("B1", 2);
    await save(window);
    expect(valuesIn(path)).toEqual(["Прибыль", "2", "45"]);
    await window.click(await window.centerOf("D1"));
    await window.type('=AI("Вопрос")\n');
    await window.hover(await window.centerOf("D1"));
    await expect.poll(() => window.textOf("[data-testid=outside-error]")).toContain("недоступен");
    expect(requests).not.toHaveBeenCalled();
    requests.mockRestore();
    await window.close();
  });

  test("it opens next to a text document, is changed, undone and saved", async () => {
    const letter = unwrap(await application.open(place("письмо.docx", makeDocument(["Текст"]))));
    const path = place("бюджет.xlsx", budget);
    const window = await open(path);
    await window.press("Mod+PageDown");
    // The brackets mark the active sheet. Switching to another one doesn't count as a change.
    expect([await window.sheetNames(), isDirty(window)]).toEqual([["Доходы", "[Расходы]"], false]);

    // The number goes into the first sheet although the second is shown, as the values 1 and 42
    // below confirm.
    await window.setNumber("B1", 42);
    await expect.poll(() => isDirty(window)).toBe(true);
    await window.press("Mod+KeyZ");
    // Undoing the only edit leads back to the saved state, so the mark disappears. The redo below
    // is needed to have something to save again.
    await expect.poll(() => isDirty(window)).toBe(false);
    expect(await window.cell("B1")).toBeUndefined();
    await window.press("Mod+KeyY");
    await save(window);
    expect(valuesIn(path)).toEqual(["1", "42"]);
    const untouched = "xl/worksheets/sheet2.xml";
    // A sheet without changes must come out of the save byte for byte as it was.
    expect(partsOf(path)[untouched]).toEqual(unzipSync(budget)[untouched]);

    await Promise.all([window.close(), letter.close()]);
  });

  test("rules colour its cells, and are applied in the order into which they are dragged", async () => {
    const path = place("правила.xlsx", budget);
    const window = await open(path);
    const id = (name: string) => `[data-testid="${name}"]`;
    const rules = () =>
      window.evaluate(
        `[...document.querySelectorAll(".zrv-rule .tessel-cell-text > :first-child")].map((title) => title.textContent)`,
      );
    await window.choose("format", "ConditionalFormatting");
    for (const value of ["0,5", "=A1*2"]) {
      await window.click(id("add-rule"));
      await window.click(id("rule-value"));
      await window.type(`${value}\n`);
      // The button is found again once the list is back, and only then can the next rule be added.
      await window.find(id("add-rule"));
    }
    // A new rule is placed above the older ones, so the second one comes first.
    await expect.poll(rules).toEqual(["Больше =A1*2", "Больше 0,5"]);
    await window.drag(id("rule-0"), id("rule-1"));
    await expect.poll(rules).toEqual(["Больше 0,5", "Больше =A1*2"]);
    await save(window);
    const xml = strFromU8(partsOf(path)["xl/worksheets/sheet1.xml"]!);
    const stored = [...xml.matchAll(/priority="(\d)".*?<formula>(.*?)</g)].map(([, priority, formula]) => [
      priority,
      formula,
    ]);
    // The decimal comma of the input is stored as a point, and the formula without its equals
    // sign. Sorting by priority makes the order in the XML irrelevant.
    expect(stored.sort()).toEqual([
      ["1", "0.5"],
      ["2", "A1*2"],
    ]);
    // Two added rules and one drag make three steps, and the save in between doesn't remove them
    // from the history.
    await window.press("Mod+KeyZ", "Mod+KeyZ", "Mod+KeyZ");
    await expect.poll(rules).toEqual([]);
    await window.close();
  });

  test("opening it calculates formulas without marking it as changed, and the results of the last edit are saved", async () => {
    // The stored 9 is outdated on purpose: A1*0+D1+1 gives 0+1+1 = 2, which shows that opening
    // calculates. The unknown function keeps its stored 3, and the random number changes each
    // time.
    const formulas = ["<f>RAND()</f><v>7</v>", "<f>A1*0+D1+1</f><v>9</v>", "<f>MACRO(B2)</f><v>3</v>", "<v>1</v>"];
    const cells = formulas.map((content, at) => `<c r="${"ABCD"[at]}1">${content}</c>`).join("");
    const path = place(
      "формулы.xlsx",
      await workbookFile({ sheets: { Лист: `<sheetData><row r="1">${cells}</row></sheetData>` } }),
    );
    const window = await open(path);
    await expect.poll(async () => (await window.cell("B1"))?.v?.v_).toBe("2");
    expect(isDirty(window)).toBe(false);
    await window.setNumber("D1", 5);
    // The key follows the edit directly, so the save itself has to include the new result of B1,
    // 0+5+1 = 6.
    await window.press("Mod+KeyS");
    // The title may still be clean from before the edit, so the value in the file is checked too.
    await waitFor("the save", () => valuesIn(path)[3] === "5" && !isDirty(window));
    expect(valuesIn(path).slice(1)).toEqual(["6", "3", "5"]);
    await window.close();
  });

  test("long calculations run in a worker", async () => {
    // The sequence has 1,000,000 × 4 values, and each adds 1 to A1. So 1 becomes 4,000,001, and 5
    // becomes 4,000,005.
    const count = "_xlfn.REDUCE(A1,_xlfn.SEQUENCE(1000000,4),_xlfn.LAMBDA(_xlpm.a,_xlpm.b,_xlpm.a+1))";
    const row = `<row r="1"><c r="A1"><v>1</v></c><c r="B1"><f>${count}</f></c></row>`;
    const window = await open(
      place("счёт.xlsx", await workbookFile({ sheets: { Лист: `<sheetData>${row}</sheetData>` } })),
    );
    await expect.poll(async () => (await window.cell("B1"))?.v?.v_).toBe("4000001");
    await window.setNumber("A1", 5);
    await expect.poll(async () => (await window.cell("B1"))?.v?.v_).toBe("4000005");
    // The page lists the scripts that it has loaded, and that of the worker must be among them.
    expect(
      await window.evaluate(`performance.getEntriesByType("resource").some(({ name }) => /worker/.test(name))`),
    ).toBe(true);
    await window.close();
  });

  test("a new one is saved without changes that are made during the save, and opens again with its id", async () => {
    const window = await DrivenWorkbook.of(await application.create("XLS"));
    expect([window.window.title(), await window.sheetNames()]).toEqual(["Новая таблица", ["[Лист1]"]]);
    await window.setNumber("A1", 1);
    // The dialog stays open until this is resolved, which leaves time for edits during the save.
    const choice = withResolvers<string>();
    const dialog = vi.spyOn(dialogs, "saveFile").mockReturnValueOnce(choice.promise);
    await window.press("Mod+KeyS");
    // The user may have typed this as the name of the file.
    await window.type("99");
    await expect.poll(() => dialog).toHaveBeenCalled();
    // Escape drops the unfinished 99, so it is neither saved nor a step of its own for the undo
    // below.
    await window.press("Escape");
    await window.setNumber("B1", 2);
    const path = join(application.folder, "новая.xlsx");
    choice.resolve(path);
    await expect.poll(() => window.window.title()).toMatch(/^новая/);
    await window.find("[data-testid=save-state][aria-busy=false]");
    // The file has the state from when the save was requested, without B1. The window therefore
    // still counts as changed, and undoing B1 makes it clean.
    expect([valuesIn(path), isDirty(window)]).toEqual([["1"], true]);
    await window.press("Mod+KeyZ");
    await expect.poll(() => isDirty(window)).toBe(false);
    // Unlike a destroyed window, a closed one leaves no recovery copy of undone changes.
    window.window.close();
    await expect.poll(() => window.window.isDestroyed()).toBe(true);

    const id = idIn(path);
    const again = await open(path);
    const copy = join(application.folder, "копия.xlsx");
    unwrap(await application.saveAs(again, copy));
    // The id must survive opening the file and saving it under another name.
    expect([idIn(copy), valuesIn(copy)]).toEqual([id, ["1"]]);
    await again.close();
  });

  test("it keeps all changes after a crash of its worker, and saved or recovered changes after a crash of its renderer", async () => {
    // Copies are written quickly here, so the test doesn't wait long for one.
    autoRecoverManager.intervalMs = 200;
    const path = place("смета.xlsx", budget);
    const window = await open(path);
    await window.setNumber("B1", 2);
    await killWorkers();
    await save(window);
    await window.setNumber("C1", 3);
    // The saved file has two values in its first sheet, A1 and B1. A copy with three therefore
    // also contains the unsaved C1.
    const findCopy = () => findRecoveryCopies("xlsx").find((copy) => valuesIn(copy).length === 3);
    await waitFor("the copy", () => findCopy() !== undefined);
    const copy = findCopy();
    // From here on no newer copy should replace the one that the test follows.
    autoRecoverManager.intervalMs = 600_000;

    await killRenderers(window);
    await DrivenWorkbook.of(window);
    const cells = [await window.cell("B1"), await window.cell("C1"), await window.cell("A1", 1)];
    // After the crash the window shows the saved file: B1 is there, while C1 exists only in the
    // copy.
    expect(cells.map((cell) => cell?.v?.v_)).toEqual(["2", undefined, "2"]);
    await window.click("[data-testid=recovery-choose]");
    await window.type("99\n");
    // The copy is opened only after text was typed in its window.
    const typing = withResolvers<void>();
    const readCopy = autoRecoverManager.readCopy.bind(autoRecoverManager);
    // Only the next call is held back, until text has been typed in the new window. Later calls
    // read at once.
    vi.spyOn(autoRecoverManager, "readCopy").mockImplementationOnce(async (...words) => {
      await typing.promise;
      return readCopy(...words);
    });
    const restored = await DrivenWorkbook.of(
      await application.windowOpenedBy(async () => {
        await window.click("[data-testid=recovery-restore]");
        // The new window is the last one and not the one with the question. It must have the focus
        // in its text field, or the keys would be lost, and a page that is still loading counts as
        // not ready.
        const copy = await waitFor("the page of the copy", async () => {
          const opened = application.windows.at(-1)!;
          return opened.window !== window.window && (await opened.hasFocus("textarea").catch(() => false)) && opened;
        });
        await copy.type("98\n");
        typing.resolve();
      }),
    );
    // Typed text goes into the recovered copy, unless the cell already contains something.
    await restored.find("[data-testid=copy-typed-text]");
    expect(await restored.evaluate("document.body.innerText")).toContain("99\n98");
    // A1 already had a value and keeps it, so the typed 99 and 98 are offered for copying instead.
    // C1 comes from the copy.
    expect([await restored.cell("A1"), await restored.cell("C1")].map((cell) => cell?.v?.v_)).toEqual(["1", "3"]);
    await restored.close();

    // The question opens while the user is typing, and no key answers it.
    await window.press("Mod+Home", "Delete", "Tab", "Tab");
    // Two tabs from A1 lead to C1, which takes 250. Enter returns to the column where the tabs
    // began, so 300 goes into A2, and the tab puts 7 into B2.
    await window.type("250\n300\t 7\n");
    await expect.poll(() => isDirty(window)).toBe(true);
    // Typing isn't an answer, so the copy must remain until the user chooses the saved version
    // below.
    expect(findRecoveryCopies("xlsx")).toContain(copy);
    await window.click("[data-testid=recovery-saved]");
    const typed = async () => [await window.cell("C1"), await window.cell("A2"), await window.cell("B2")];
    await expect.poll(async () => (await typed()).map((cell) => cell?.v?.v_)).toEqual(["250", "300", "7"]);
    expect(findRecoveryCopies("xlsx")).not.toContain(copy);
    await window.close();
  });

  test("recovery copies of a long one are also written while the user never pauses", async () => {
    // Each pair is the text before and after the row number, so joining with 7 gives a cell A7.
    // 40,000 rows of five columns make 200,000 cells.
    const cells = [..."ABCDE"].map((column) => [`<c r="${column}`, '"><v>1</v></c>']);
    const rows = Array.from({ length: 40_000 }, (_, at) => {
      const row = at + 1;
      return `<row r="${row}">${cells.map((cell) => cell.join(`${row}`)).join("")}</row>`;
    });
    const sheets = { Лист: `<sheetData>${rows.join("")}</sheetData>` };
    const others = findRecoveryCopies("xlsx");
    const window = await open(place("длинная.xlsx", await workbookFile({ sheets })));
    // Collects modification times, since a copy may be rewritten under the same name. Two
    // different times prove two writes.
    const copiedAt = new Set<number>();
    // If every change delayed it, the second copy would take longer.
    const end = performance.now() + 30_000;
    // Each round makes another change at once, so there is never a pause. The time limit ends the
    // loop if the second copy doesn't come.
    for (let value = 2; copiedAt.size < 2 && performance.now() < end; value++) {
      await window.setNumber("A1", value);
      for (const copy of findRecoveryCopies("xlsx")) if (!others.includes(copy)) copiedAt.add(statSync(copy).mtimeMs);
    }
    expect(copiedAt.size).toBe(2);
    await window.close();
  });

  // Replaces only the second sheet, so the rest of the package stays readable and the damage is
  // limited to this part.
  const withSheet = (xml: string) => zipSync({ ...unzipSync(budget), "xl/worksheets/sheet2.xml": strToU8(xml) });
  test.each([
    ["that was truncated", budget.subarray(0, 300), "Файл повреждён"],
    ["with a damaged sheet", withSheet("<worksheet><sheetData>"), "Файл повреждён"],
    ["in the old format", Buffer.from("d0cf11e0a1b11ae1", "hex"), "старом формате"],
  ])("a file %s is refused with an error message", async (name, bytes, words) => {
    const windows = app.windows();
    // The result isn't unwrapped, because this opening is meant to fail.
    await application.open(place(`${name}.xlsx`, bytes));
    // Each poll empties the list, so the message of one case can't satisfy the next.
    await expect.poll(() => application.errors.splice(0)).toContainEqual(expect.stringContaining(words));
    // A window that was opened for the file has to disappear again after the refusal.
    await expect.poll(() => app.windows().length).toBe(windows.length);
  });
});

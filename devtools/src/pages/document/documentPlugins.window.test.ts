/*
 * Opens a DOCX file with a picture in a window of the application and uses the document tools on
 * it through the panel. The tests build on one another: they share the window and its text, so a
 * character typed in one is expected in the next. The bytes of the file are kept from the start,
 * to tell whether the file on disk was touched. It must stay unchanged until the last test, which
 * saves it and leaves the document's page.
 */
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { DeveloperTools } from "@zorvy/desktop";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { addPicture, DrivenApplication, DrivenDocument, drawPicture, makeDocument, waitFor } from "@zorvy/main/testing";
import { unwrap } from "@zorvy/utils";
import { strFromU8, unzipSync } from "fflate";
import { beforeAll, describe, expect, test } from "vitest";
import { ToolsPanel } from "../../testing/ToolsPanel.ts";

describe.skipIf(findWindowProblem())("the developer tools for text documents", () => {
  let application: DrivenApplication;
  let window: DrivenDocument;
  let panel: ToolsPanel;
  let path: string;
  let original: Buffer;

  /** Runs an action that saves a file, and returns the file's content. */
  const fileOf = async (name: string, act: () => Promise<unknown>) => {
    // The path is set before the action, which may save at once. Each call needs a new name, as a
    // file left by an earlier call would end the wait immediately.
    const target = (application.chosenPath = join(application.folder, name));
    await act();
    // A file can exist before its content is written, so an empty one doesn't count yet.
    return waitFor(name, () => existsSync(target) && readFileSync(target).length > 0 && readFileSync(target));
  };

  beforeAll(async () => {
    application = await DrivenApplication.start({ devtools: new DeveloperTools() });
    path = join(application.folder, "договор.docx");
    const picture = join(application.folder, "seal.png");
    await drawPicture(application.startWindow, picture);
    original = Buffer.from(addPicture(makeDocument(["one two"]), "one two", readFileSync(picture)));
    writeFileSync(path, original);
    window = await DrivenDocument.of(unwrap(await application.open(path), (reason) => new Error(reason)));
    await window.choose("help", "toggleDevtools");
    panel = await ToolsPanel.open(window);
  });

  test("log clipboard use and commands to the console", async () => {
    // The console is replaced before the plugins are switched on, so that nothing they log is
    // missed. The first argument of a call is kept, as a string.
    await window.evaluate(`(() => {
      window.logged = [];
      for (const name of ["info", "groupCollapsed", "log"]) console[name] = (...words) => void logged.push(String(words[0]));
    })()`);
    for (const title of ["Clipboard Inspector", "Commands Inspector", "Command Recorder"]) await panel.click(title);
    await panel.click("failure");
    await window.clickAt("|one");
    await window.type("?");
    await window.press("Mod+KeyA", "Mod+KeyC");
    // The first condition looks for text within a line, while the second needs an entry that
    // equals the word.
    await window.waitFor(
      `logged.some((line) => line.includes("Clipboard Inspector%c Copy")) && logged.includes("lmScrivo")`,
    );
    expect(await window.evaluate(`logged.includes("Devtools: COMMANDS afterModelChange")`)).toBe(true);
    const [[name, change]] = JSON.parse(
      `${await fileOf("commands.json", () => window.evaluate("devtools.commandRecorder.download()"))}`,
    );
    expect([name, JSON.stringify(change.command)]).toEqual(["afterModelChange", expect.stringContaining('"?"')]);

    // ArrowRight drops the selection, so the paste adds to the text instead of replacing it. The
    // two undos then take back the paste and the "?", which leaves "one two" for the next test.
    await window.press("ArrowRight", "Mod+KeyV", "Mod+KeyZ", "Mod+KeyZ");
    await window.waitFor(`logged.includes("deserialized") && devtools.measureState.results.length === 2`);
    expect(await window.evaluate("devtools.measureState.print()")).toMatch(/undo \(×/);
  });

  test("take snapshots that open as new documents", async () => {
    await panel.click("Save");
    // The snapshot must be finished before "!" is typed, or it could contain that character.
    await window.find(".zrv-devtools-plugins [role=status] svg");
    await window.clickAt("one| two");
    await window.type("!");
    const opened = await DrivenDocument.of(await application.windowOpenedBy(() => panel.click("Open")));
    // "Open" shows the stored snapshot, without the "!" typed since. "Download" below takes the
    // current content and yields "one! two".
    expect(await opened.text()).toMatch(/one two◻/);
    expect(opened.window.title()).not.toContain("договор");
    await opened.close();
    const json = await fileOf("document.json", () => panel.click("Download"));
    const uploaded = await DrivenDocument.of(
      await application.windowOpenedBy(() => window.pickFiles(() => panel.click("Upload"), application.chosenPath!)),
    );
    expect(await uploaded.text()).toMatch(/one! two◻/);
    await uploaded.close();
    expect(Object.keys(JSON.parse(`${json}`)["main.json"])).toContain("word/document.xml");

    // The snapshots have changed neither the file nor the document.
    expect(readFileSync(path)).toEqual(original);
    // The bar is the caret, which still stands behind the typed "!".
    expect(await window.text()).toContain("one!| two");
  });

  test("show an error for a file that isn't a snapshot", async () => {
    const broken = join(application.folder, "broken.json");
    writeFileSync(broken, `{"main.json":{"../evil.xml":{"t_":"embedded","contents":""}}}`);
    // The list of errors keeps growing, so the test compares it with its length before the upload.
    const known = application.errors.length;
    await window.pickFiles(() => panel.click("Upload"), broken);
    await waitFor("the complaint", () => application.errors.length > known);
    // The first file was valid JSON with unsuitable content; this one can't even be parsed.
    writeFileSync(broken, "[");
    await window.pickFiles(() => panel.click("Upload"), broken);
    await window.find(".zrv-devtools-plugins .tessel-alert");
  });

  test("save the current content of the document as DOCX and PDF", async () => {
    const copy = await fileOf("copy.docx", () => panel.click("Download file"));
    expect(strFromU8(unzipSync(copy)["word/document.xml"]!)).toContain("one!");
    const pdf = await fileOf("copy.pdf", () => panel.click("Print"));
    expect(`${pdf.subarray(0, 5)}`).toBe("%PDF-");
  });

  test("find the same matches with each search algorithm, and list misspelt words", async () => {
    const tab = (name: string) => window.click(`[role="tab"][data-testid="${name}"]`);
    await tab("quarvel.search");
    await window.click('.zrv-devtools-window input[placeholder="Pattern"]');
    await window.type("o");
    // The text is "one! two" here, so the pattern "o" occurs twice, and the algorithms must agree
    // on 2.
    for (const engine of ["Boyer-Moore", "Two-Way", "Quick Search"]) {
      await window.click(`[aria-label="${engine}"]`);
      await window.waitFor(
        `/Found: 2Process time: \\d+ ms/.test(document.querySelector(".zrv-devtools-page").textContent)`,
      );
    }
    await tab("quarvel.spellchecking");
    await window.clickAt("|one");
    // The space separates the new word from the text behind it; otherwise "onneone!" would be
    // checked.
    await window.type("onne ");
    await window.click(".zrv-devtools-spelling button:first-child");
    await expect.poll(() => window.textOf(".zrv-devtools-spelling li")).toMatch(/^1:\d+onneENG.*\bone\b/);
    await tab("devtools.plugins");
  });

  test("remove all their listeners and globals when switched off", async () => {
    await panel.switchAllOff();
    // The traces are taken with the plugins off, because earlier tests have switched some on.
    // Switching everything on and off again must lead back to this state.
    const before = await panel.traces();
    await panel.switchAllOn();
    // Both signs show that plugins have really started, so that switching off has something to
    // remove.
    await window.waitFor(`document.querySelector(".zrv-devtools-track") && devtools.model`);
    await panel.switchAllOff();
    await window.waitFor(`!document.querySelector(".zrv-devtools-track")`);
    await expect.poll(() => panel.traces()).toEqual(before);
  });

  test("show the error page after the document is saved", async () => {
    // The previous test left the plugins switched off, so this one has to be switched on first.
    await panel.click("Locations");
    await panel.click("Error page");
    await window.click("[data-testid=devtools-save]");
    await window.find("[data-testid=error-screen]");
    // The typed changes were unsaved until now. A file that differs from the original proves that
    // they were written before the page was left.
    expect(readFileSync(path)).not.toEqual(original);
  });
});

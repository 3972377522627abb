/*
 * Runs the plugins of a text document in a window of the application, from the console inspectors
 * to snapshots, exports and the error page. All tests work on one document and one window, in
 * order: text typed by one is expected by the next, and the file on disk must stay equal to
 * `original` until the last test saves. Most steps go through two helpers, one that clicks an
 * entry by its words and one that waits for a file to be written.
 */
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { DeveloperTools } from "@zorvy/desktop";
import { whyNoWindows } from "@zorvy/desktop-shell/testing";
import { addPicture, DrivenApplication, DrivenDocument, drawPicture, makeDocument, waitFor } from "@zorvy/main/testing";
import { unwrap } from "@zorvy/utils";
import { strFromU8, unzipSync } from "fflate";
import { beforeAll, describe, expect, test } from "vitest";

describe.skipIf(whyNoWindows())("the tools of a text document", () => {
  let application: DrivenApplication;
  let window: DrivenDocument;
  let path: string;
  let original: Buffer;

  /** Clicks what has just these words in the list of plugins. */
  const click = async (words: string) => {
    // The whole text must be equal, so "Download" doesn't find "Download file".
    const find = `[...document.querySelectorAll(".zrv-devtools-plugins :is(button, label)")]
      .find(({ textContent }) => textContent === ${JSON.stringify(words)})`;
    // A CSS selector can't look for text, so the element is marked with an attribute that the
    // click can then use.
    await window.waitFor(
      `(() => { const found = ${find}; found?.setAttribute("data-wanted", ""); return !!found; })()`,
    );
    await window.click("[data-wanted]");
    // A mark left behind could make the next click hit the old element. The click itself may have
    // removed the element, hence the `?.`.
    await window.evaluate(`document.querySelector("[data-wanted]")?.removeAttribute("data-wanted")`);
  };

  /** Runs something that hands over a file, and answers that. */
  const fileOf = async (name: string, act: () => Promise<unknown>) => {
    // The path must be set before `act` runs, as that is when the application needs it. It also
    // stays set afterwards, which the upload of the snapshot uses.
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
    await window.click(`.zrv-devtools-launchers [aria-label="Developer tools"]`);
    await window.click('.zrv-devtools-window [role="tab"]:last-child');
  });

  test("tells the console what the editor does", async () => {
    // Replaces the console's methods to keep the first word of each call, which is enough to
    // recognise the messages.
    await window.evaluate(`(() => {
      window.logged = [];
      for (const name of ["info", "groupCollapsed", "log"]) console[name] = (...words) => void logged.push(String(words[0]));
    })()`);
    for (const title of ["Clipboard Inspector", "Commands Inspector", "Command Recorder"]) await click(title);
    await click("failure");
    await window.clickAt("|one");
    await window.type("?");
    await window.press("Mod+KeyA", "Mod+KeyC");
    await window.waitFor(
      `logged.some((line) => line.includes("Clipboard Inspector%c Copy")) && logged.includes("lmScrivo")`,
    );
    expect(await window.evaluate(`logged.includes("Devtools: COMMANDS afterModelChange")`)).toBe(true);
    // The download is a list of pairs of an event's name and its data. The first pair must be the
    // typed question mark.
    const [[name, change]] = JSON.parse(
      `${await fileOf("commands.json", () => window.evaluate("devtools.commandRecorder.download()"))}`,
    );
    expect([name, JSON.stringify(change.command)]).toEqual(["afterModelChange", expect.stringContaining('"?"')]);
  });

  test("takes snapshots that open as new documents", async () => {
    await click("Save");
    await window.find(".zrv-devtools-plugins [role=status]");
    // Typing after "Save" makes the document differ from the snapshot: "Open" must show "one two",
    // without the exclamation mark.
    await window.clickAt("one| two");
    await window.type("!");
    const opened = await DrivenDocument.of(await application.windowOpenedBy(() => click("Open")));
    expect(await opened.text()).toMatch(/one two◻/);
    expect(opened.window.title()).not.toContain("договор");
    await opened.close();
    // Unlike "Open", the download has the current text, so the document made from it contains
    // "one! two".
    const json = await fileOf("document.json", () => click("Download"));
    // `chosenPath` still points to the `document.json` that has just been downloaded.
    const uploaded = await DrivenDocument.of(
      await application.windowOpenedBy(() => window.pickFiles(() => click("Upload"), application.chosenPath!)),
    );
    expect(await uploaded.text()).toMatch(/one! two◻/);
    await uploaded.close();
    expect(Object.keys(JSON.parse(`${json}`)["main.json"])).toContain("word/document.xml");

    // Nothing of it has touched the file.
    expect(readFileSync(path)).toEqual(original);
    expect(await window.text()).toContain("one!| two");
  });

  test("says what is wrong with a file that is no document", async () => {
    const broken = join(application.folder, "broken.json");
    // This is valid JSON, but its part's path leads out of the package, and the application must
    // complain. The second file isn't JSON at all, which the list of plugins reports itself with
    // an alert.
    writeFileSync(broken, `{"main.json":{"../evil.xml":{"t_":"embedded","contents":""}}}`);
    const known = application.complaints.length;
    await window.pickFiles(() => click("Upload"), broken);
    await waitFor("the complaint", () => application.complaints.length > known);
    writeFileSync(broken, "[");
    await window.pickFiles(() => click("Upload"), broken);
    await window.find(".zrv-devtools-plugins .tessel-alert");
  });

  test("hands over the document as the page has it", async () => {
    const copy = await fileOf("copy.docx", () => click("Download file"));
    // A DOCX file is a ZIP archive. The typed text is in the copy although the document hasn't
    // been saved.
    expect(strFromU8(unzipSync(copy)["word/document.xml"]!)).toContain("one!");
    const pdf = await fileOf("copy.pdf", () => click("Print"));
    expect(`${pdf.subarray(0, 5)}`).toBe("%PDF-");
  });

  test("leaves nothing behind when it is switched off", async () => {
    const traces = () =>
      window.evaluate(`({
        names: Object.keys(devtools).sort(),
        layers: document.querySelectorAll(".zrv-devtools-track, [data-layer=shape-outs]").length,
      })`);
    // Clicks only the switches that aren't in the wanted state yet, and leaves out the disabled
    // ones. The pause gives plugins time to start or stop.
    const switchAll = (isOn: boolean) =>
      window.evaluate(`(async () => {
        const switches = document.querySelectorAll(".zrv-devtools-plugins > li > label input:not(:disabled)");
        for (const input of switches) if (input.checked !== ${isOn}) input.click();
        await new Promise((resolve) => setTimeout(resolve, 200));
      })()`);
    // A page can't list its own listeners, so the debugging protocol is asked. Repeated types are
    // kept, so a second leftover listener of the same type would be noticed.
    const listeners = async () => {
      const session = await window.session();
      const { result } = await session.ask("Runtime.evaluate", { expression: "window" });
      const { listeners } = await session.ask("DOMDebugger.getEventListeners", { objectId: result.objectId! });
      return listeners.map(({ type }) => type).sort();
    };
    // Earlier tests have left plugins switched on, so the state to compare with is taken after
    // switching all off.
    await switchAll(false);
    const before = [await traces(), await listeners()];
    await switchAll(true);
    expect(await traces()).toMatchObject({ layers: 1 });
    await switchAll(false);
    expect([await traces(), await listeners()]).toEqual(before);
  });

  // This has to be the last test, because it replaces the document with the error page and changes
  // the file.
  test("shows the error page once the document is saved", async () => {
    await click("Locations");
    await click("Error page");
    await window.click("[data-testid=devtools-save]");
    await window.find("[data-testid=error-screen]");
    expect(readFileSync(path)).not.toEqual(original);
  });
});

/*
 * Tests everything around the document, such as menus, toolbar, save state, banners, panels and
 * dialogs, in real windows. One application serves all tests, and most open a file made by write,
 * whose window closes when the test finishes. Settings such as the zoom and the rulers outlive a
 * window, so tests that change them put them back. The functions of node:fs/promises are patched
 * before the application starts, which lets a test simulate a full or slow disk through the shared
 * disk object. File dialogs are answered by application.chosenPath, which has to be set before the
 * action that opens one.
 */
import { execFile } from "node:child_process";
import { chmodSync, existsSync, writeFileSync } from "node:fs";
import files from "node:fs/promises";
import { syncBuiltinESMExports } from "node:module";
import { join } from "node:path";
import { promisify } from "node:util";
import { DocumentKind } from "@zorvy/constants";
import { conversionChannels } from "@zorvy/desktop-ipc";
import { findWindowProblem, shareRendererProcess, waitForKeyboard } from "@zorvy/desktop-shell/testing";
import { allowedLocales, setLocale } from "@zorvy/i18n";
import { unwrap, withResolvers } from "@zorvy/utils";
import axe from "axe-core";
import { beforeAll, describe, expect, onTestFinished, test } from "vitest";
import { DrivenApplication, DrivenDocument, type DrivenWindow, makeDocument, waitFor } from "./testing/index.ts";

/**
 * Shared by the patched statfs and the save state test. A pending promise in answers holds up a
 * save until the test resolves it.
 */
const disk = { isFull: false, answers: Promise.resolve() };

// Tests may run as root, which ignores file protection, and have no full disk.
const { access, statfs } = files;
// The original functions were taken out of the object above. Calling them through files here would
// make the replacements call themselves without end.
Object.assign(files, {
  async statfs(path: string) {
    await disk.answers;
    // With isFull unset, the second spread adds nothing and the real numbers pass through.
    // Otherwise no block is available.
    return { ...(await statfs(path)), ...(disk.isFull && { bavail: 0 }) };
  },
  async access(path: string, mode = 0) {
    await access(path, mode);
    // The real check runs first, so a missing file keeps its own error. Then the owner's write bit
    // decides: 0o444 & 0o200 is 0 and fails, while 0o644 & 0o200 is not 0 and passes.
    if (mode & files.constants.W_OK && !((await files.stat(path)).mode & 0o200)) throw new Error("EACCES");
  },
});
// Changing the module object doesn't reach named ES imports of the built-in module until this call
// updates them.
syncBuiltinESMExports();

const run = promisify(execFile);
const id = (testId: string) => `[data-testid="${testId}"]`;
/**
 * Builds a script for the page. A missing element gives undefined instead of an exception, so a
 * poll can go on until the element appears.
 */
const read = (selector: string, member: string) => `document.querySelector(${JSON.stringify(selector)})?.${member}`;
/**
 * Finds the input whether the test id is on the input itself or on an element around it.
 */
const ZOOM = read(`input${id("zoom")}, ${id("zoom")} input`, "value");

/** The key codes of the X display. */
const KEY_CODES = {
  Mod: 37,
  Shift: 50,
  N: 57,
  O: 32,
  S: 39,
  W: 25,
  "=": 21,
  0: 19,
  F10: 76,
  Down: 116,
  Right: 114,
  Enter: 36,
};
type Key = keyof typeof KEY_CODES;

describe.skipIf(findWindowProblem())("the menus, bars and panels around a document", () => {
  let application: DrivenApplication;

  // The file name without its extension later appears as the title in the window.
  const write = (name: string, { isProtected = false } = {}) => {
    const path = join(application.folder, `${name}.docx`);
    writeFileSync(path, makeDocument(["Предмет договора"]));
    if (isProtected) chmodSync(path, 0o444);
    return path;
  };
  const open = async (path: string) => {
    const window = unwrap(await application.open(path), (reason) => new Error(reason));
    // Registered right after opening, so the window is also closed when a later step of the test
    // fails.
    onTestFinished(() => window.close());
    await window.find("[role=menubar]");
    return window;
  };
  // Returns the poll without a matcher. The caller has to chain one and await it, or nothing is
  // checked.
  const poll = (window: DrivenWindow, script: string) => expect.poll(() => window.evaluate(script));
  const saveState = (window: DrivenWindow) => poll(window, read(id("save-state"), "dataset.state"));

  beforeAll(async () => {
    shareRendererProcess();
    application = await DrivenApplication.start({ fileConversionEntry: undefined, userFilesEntry: undefined });
  });

  test("a keyboard with a Russian layout is enough to create, open, save, export, zoom, view and close", async () => {
    await run("setxkbmap", ["ru"]);
    // Sends physical key codes through the X server, so the layout applies as with a real
    // keyboard. Mod and N, for example, become "37+57".
    const press = (...keys: Key[]) => run("xdotool", ["key", keys.map((key) => KEY_CODES[key]).join("+")]);
    // Presses the key until the selector has the focus. A changed text of the focused element is
    // the sign that a press has arrived, so neighbouring stops need different texts.
    const walkTo = async (window: DrivenWindow, key: Key, selector: string) => {
      const focused = () => window.evaluate("JSON.stringify(document.activeElement.textContent)");
      while (!(await window.hasFocus(selector))) {
        const before = await focused();
        await press(key);
        await expect.poll(focused).not.toBe(before);
      }
    };
    const choose = async (window: DrivenWindow, menu: string, action: string) => {
      await walkTo(window, "F10", "[role=menubar]");
      await walkTo(window, "Right", `[data-menu="${menu}"]`);
      await press("Down");
      // The menu opens with a delay, and a further Down before an item has the focus could get
      // lost.
      await window.waitFor("document.activeElement.closest('[data-action]') !== null");
      await walkTo(window, "Down", `[data-action="${action}"]`);
      await press("Enter");
    };
    const inFront = async (window: DrivenWindow) => {
      await window.find("[role=menubar]");
      // xdotool types into whichever window has the keyboard, so keys sent earlier could reach the
      // previous window.
      await waitForKeyboard(window.window);
      return window;
    };

    await inFront(await open(write("первый")));
    const created = await inFront(await application.windowOpenedBy(() => press("Mod", "N")));
    application.chosenPath = join(application.folder, "Новый договор.docx");
    await press("Mod", "Shift", "S");
    await poll(created, read("h1", "textContent")).toBe("Новый договор");
    await saveState(created).toBe("saved");

    application.chosenPath = write("второй");
    const window = await inFront(await application.windowOpenedBy(() => press("Mod", "O")));
    await press("Mod", "=");
    await poll(window, ZOOM).toMatch("110");
    await press("Mod", 0);
    await choose(window, "view", "setMode.View");
    await poll(window, read(id("app-mode"), "textContent")).toBe("Просмотр");
    const pdf = (application.chosenPath = join(application.folder, "второй.pdf"));
    await choose(window, "file", "exportPdf");
    await waitFor("the PDF", () => existsSync(pdf));
    await inFront(window);
    await press("Mod", "W");
    await waitFor("the window to close", () => window.window.isDestroyed());
    // Windows opened by a shortcut don't pass through open, so nothing closes them automatically.
    // The other one was closed by the keyboard above.
    await created.close();
  });

  test("a command has the same state in the menu, the toolbar and the keyboard, and the bars leave the focus in the document", async () => {
    const window = await open(write("действия"));
    // The last argument is the action, and those before it lead to its menu. The result holds the
    // disabled state of the menu item and then of the toolbar button, both read in one script so
    // that they belong to the same moment.
    const isDisabled = async (...path: string[]) => {
      await window.choose(...path.slice(0, -1));
      const selector = `[role^=menuitem][data-action="${path.at(-1)}"]`;
      await window.find(selector);
      const states = [
        read(selector, `ariaDisabled === "true"`),
        read(`button[data-action="${path.at(-1)}"]`, "disabled"),
      ];
      const found = await window.evaluate(`[${states}]`);
      await window.press("Escape");
      return found;
    };
    await window.choose("view", "zoomOut");
    await window.choose("zoomOut");
    expect(await window.hasFocus("main")).toBe(true);
    await window.press("Mod+Minus");
    // The menu, the toolbar and the keyboard have each zoomed out once, which takes 100 to 70.
    await poll(window, ZOOM).toMatch("70");
    expect(await isDisabled("view", "zoomOut")).toEqual([false, false]);
    await window.press("Mod+Minus", "Mod+Minus");
    expect(await isDisabled("view", "zoomOut")).toEqual([true, true]);
    await window.press("Mod+Digit0");

    await window.click(id("app-mode"));
    await window.click(id("app-mode-View"));
    expect(await isDisabled("format", "increaseIndent")).toEqual([true, true]);
    await window.press("Enter");
    await expect.poll(() => window.textOf(id("toast"))).toMatch("Редактирование файла недоступно");
    await saveState(window).toBe("saved");
  });

  test("shortcuts with Ctrl apply to the document while a menu is open or a button has the focus, and never to the web page", async () => {
    const window = await DrivenDocument.of(await open(write("клавиши")));
    const openContextMenu = async () => {
      await window.press("Shift+F10");
      await window.find("[role=menu]");
    };
    const openMenu = async () => {
      await window.choose("edit");
      await window.find("[role=menu]:focus-within");
    };
    // Each round takes the focus out of the document in another way: by a menu, by the context
    // menu and by F6. Home first collapses the selection of the round before, so the brackets in
    // the text prove a new one.
    for (const leave of [openMenu, openContextMenu, () => window.press("F6")]) {
      await window.press("Home");
      await leave();
      await window.press("Mod+KeyA");
      expect([await window.text(), await window.hasFocus("main")]).toEqual(["[Предмет договора¶]", true]);
      await poll(window, `document.querySelector("[role=menu]")`).toBe(null);
    }
    await window.press("Mod+KeyK");
    await window.find("[role=dialog] input:focus");
    await window.evaluate(`document.querySelector("[role=dialog] button").focus()`);
    await window.press("Mod+KeyA");
    // Here the focus is on a button of a dialog, where the shortcut must not select the text of
    // the web page either.
    expect(await window.evaluate("getSelection().isCollapsed")).toBe(true);
    await window.press("Escape");
    await poll(window, `document.querySelector("[role=dialog]")`).toBe(null);
    await window.press("Home", "Mod+Alt+KeyM");
    await window.find("[data-card=draft] textarea:focus");
    await window.type("Какой");
    await window.press("Mod+Enter");
    // Selected text outside the document is copied by the browser.
    await expect
      .poll(async () => {
        // The card may still be moving to its position.
        await window.doubleClick(".tessel-comment-text");
        return window.evaluate("String(getSelection())");
      })
      .toBe("Какой");
    await window.press("Mod+KeyC");
    await window.clickAt("договора|");
    // Pasting with the context menu open shows that the shortcut still reaches the document and
    // inserts at the caret.
    await openContextMenu();
    await window.press("Mod+KeyV");
    await expect.poll(() => window.text()).toBe("Предмет договораКакой|¶");
  });

  test("F6 visits every region in order, and Escape returns to the document", async () => {
    // The protection brings up the banner, and the refused Enter brings up the toast. Both have to
    // be there before the regions are visited.
    const window = await open(write("области", { isProtected: true }));
    await window.press("Enter");
    await window.find(id("toast"));
    await window.hover(id("toast"));
    await window.find(id("read-only"));
    const visit = async (...keys: string[]) => {
      const regions = [];
      for (const key of keys) {
        await window.press(key);
        regions.push(Number(await window.evaluate(`document.activeElement.closest("[data-region]").dataset.region`)));
      }
      return regions;
    };
    // The walk starts in the document, region 40, and wraps around after the highest number, so
    // the sixth press is back at 40.
    expect(await visit(...Array(6).fill("F6"))).toEqual([60, 70, 10, 20, 25, 40]);
    expect(await visit("Shift+F6", "Shift+F6", "Escape", "F10", "Escape")).toEqual([25, 20, 40, 10, 40]);
  });

  test("the save state shows a change, a full disk, a cancelled dialog, a save, and a change during a save", async () => {
    const window = await open(write("состояние"));
    // A save can pass through "saving" faster than a poll looks, so an observer records the states
    // as they change.
    await window.evaluate(`window.states = [];
      new MutationObserver(([{ target }]) => states.push(target.dataset.state))
        .observe(document.querySelector('${id("save-state")}'), { attributeFilter: ["data-state"] })`);
    // Emptying the record first and then waiting for "saving" and the end of the busy state
    // ensures that the next check sees the result of this attempt, not the state from before it.
    const saveInVain = async (keys: string) => {
      await window.evaluate("states.length = 0");
      await window.press(keys);
      await window.waitFor(`states.includes("saving")`);
      await window.find(`${id("save-state")}[aria-busy=false]`);
    };
    await window.choose("format", "increaseIndent");
    await saveState(window).toBe("changed");
    // Null stands for a cancelled dialog, after which the change has to remain unsaved.
    application.chosenPath = null;
    await saveInVain("Mod+Shift+KeyS");
    await saveState(window).toBe("changed");
    disk.isFull = true;
    await saveInVain("Mod+KeyS");
    await saveState(window).toBe("failed");
    disk.isFull = false;
    await expect.poll(() => application.errors).toContainEqual(expect.stringMatching(/мест/));
    await window.choose("save");
    await saveState(window).toBe("saved");
    const { promise, resolve } = withResolvers<void>();
    // The save now hangs in statfs, which leaves time for a second change and a second save. Once
    // resolved, the promise delays no later call, so it needs no reset.
    disk.answers = promise;
    await window.press("Enter", "Mod+KeyS");
    await saveState(window).toBe("saving");
    await window.press("Enter", "Mod+KeyS");
    resolve();
    await saveState(window).toBe("saved");
  });

  test("a protected file is read-only and has a banner until it is saved under another name", async () => {
    const window = await open(write("защищённый", { isProtected: true }));
    application.chosenPath = join(application.folder, "копия.docx");
    await window.click(`${id("read-only")} .tessel-alert-body button`);
    await expect.poll(() => window.textOf(id("read-only"))).toBeUndefined();
    await window.choose("format", "increaseIndent");
    await saveState(window).toBe("changed");
  });

  test("a new window has the settings that two others have changed", async () => {
    const [first, second] = [await open(write("один")), await open(write("два"))];
    const rulers = read(`[role^=menuitem][data-action="showRulers"]`, "ariaChecked");
    await first.press("Mod+Equal");
    // Both windows write the same storage entry. Waiting for the new zoom here keeps the second
    // window from saving its settings before it has received that change.
    await second.waitFor(`localStorage.getItem("zrv-settings").includes("1.1")`);
    await second.choose("view", "showRulers");
    const third = await open(write("три"));
    await third.choose("view");
    await poll(third, `[${ZOOM}, ${rulers}]`).toEqual([expect.stringContaining("110"), "false"]);
    // Restores the rulers and the zoom for the tests that follow.
    await third.choose("showRulers");
    await third.press("Mod+Digit0");
  });

  test("a renderer that can't load its document shows an error whose code can be copied", async () => {
    const window = await open(write("ошибка"));
    const session = await window.session();
    const source = `const post = postMessage;
      window.postMessage = (...words) => {
        if (words[0]?.channel === "${conversionChannels[DocumentKind.DOC]}") throw new Error("No worker");
        post(...words);
      }`;
    // The script runs in each new document before the page's own scripts, so it takes effect only
    // with the reload below.
    await session.ask("Page.addScriptToEvaluateOnNewDocument", { source });
    await session.ask("Page.reload");
    await expect.poll(() => window.textOf(`${id("error-screen")} h1`)).toBe("Файл недоступен");
    await window.choose("copyErrorCode");
    await window.find(id("toast"));
    // The copied code can't be read directly, so it is pasted into an input added for this
    // purpose.
    await window.evaluate(`document.body.appendChild(document.createElement("input")).focus()`);
    await window.press("Mod+KeyV");
    await poll(window, "document.activeElement.value").toBe("DE-DOWNLOAD_FAILED");
  });

  test("on a laptop, the most common controls are visible, and keep their positions in a table", async () => {
    const window = await application.create();
    await window.resize(1366, 700);
    const placeOf = (name: string) => window.find(`.zrv-toolbar :is([data-action="${name}"], [data-menu="${name}"])`);
    const placesNow = async () => [await placeOf("insertTable"), await placeOf("trackChanges")];
    const places = await placesNow();
    await window.click(`.zrv-toolbar [data-menu="insertTable"]`);
    await window.click(".zrv-size-grid");
    await window.click(`[data-menu="moreTools"]`);
    // Waiting for a table control proves that the toolbar has already switched. Otherwise the
    // positions could be compared too early and match by chance.
    await window.find(`.zrv-toolbar-rest [data-menu="cellAlignment"]`);
    expect(await placesNow()).toEqual(places);
  });

  test("next to a panel, a small window shows the complete lines of a page that is wider than the remaining space", async () => {
    const window = await application.create();
    await window.choose("review", "showReviewPanel");
    await window.resize(1024, 700);
    const panel = await window.find(".zrv-sidebar");
    await expect
      .poll(async () => {
        // At 96 pixels per inch, the margins are about 113 and 57 pixels. Only they may lie
        // outside the window or under the panel: a canvas at x -100 passes on the left, since its
        // text starts at 13.
        const { x, width } = await window.find("article canvas");
        // The margins of a new document are 3 and 1.5 cm wide.
        return x + 113 >= 0 && x + width - 57 <= panel.x;
      })
      .toBe(true);
  });

  test.each(allowedLocales)("in %s, everything fits into the smallest window and is accessible", async (locale) => {
    setLocale(locale);
    // The other tests expect Russian texts.
    onTestFinished(() => setLocale("ru"));
    const window = await open(
      write(`${locale} ${"Very long title ".repeat(12)}`.padEnd(200, "W"), { isProtected: true }),
    );
    await window.resize(700, 400);
    await window.find(`[data-menu="moreTools"]`);
    await window.press("Enter");
    await window.find(id("toast"));
    // Returns the names of crowded bars and the serious accessibility violations. Animations
    // finish first, because half-faded colours would count as poor contrast. A box is crowded if
    // it reaches more than 1 pixel past the start of the next, or the last one past the window: a
    // right edge of 100 before a left edge of 98 is a fault.
    const faults = await window.evaluate(`${axe.source}; (async () => {
      await Promise.allSettled(document.getAnimations().map(({ finished }) => finished));
      const { violations } = await axe.run({ exclude: "[data-base-ui-focus-guard]" }, { resultTypes: ["violations"] });
      const crowded = [".zrv-header", ".zrv-toolbar", ".zrv-status-bar"].filter((bar) => {
        const boxes = [...document.querySelectorAll(bar + " :is(button, h1, [role=status])")]
          .filter((element) => element.checkVisibility({ visibilityProperty: true }))
          .map((element) => element.getBoundingClientRect());
        return boxes.some(({ right }, index) => right > (boxes[index + 1]?.left ?? innerWidth) + 1);
      });
      const serious = violations.filter(({ impact }) => impact === "serious" || impact === "critical");
      return [...crowded, ...serious.flatMap(({ id, nodes }) => nodes.map(({ html }) => id + ": " + html))];
    })()`);
    expect(faults).toEqual([]);
  });
});

/*
 * Tests the desktop shell with real windows, a real browser and real key presses. `beforeAll`
 * prepares the pages once; a test then typically opens a window with `open`, evaluates scripts in
 * its page with `run`, and sends input through `xdotool`. The tests share `app`, its browser and
 * the desktop's focus, so `afterEach` waits until the windows of a test are gone. Focus, titles
 * and events change some time after their cause: expectations about them are polled, and listeners
 * are registered before the action that triggers them.
 */
import { spawnSync } from "node:child_process";
import { readFileSync, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { featureFlagsAPI, windowPorts } from "@zorvy/desktop-ipc";
import type { ChannelEvent } from "@zorvy/desktop-ipc/testing";
import { sleep, withResolvers } from "@zorvy/utils";
import { build } from "esbuild";
import { afterEach, beforeAll, describe, expect, onTestFinished, test, vi } from "vitest";
import { zenity } from "./dialogs/zenity.ts";
import { BrowserProcess } from "./engine/BrowserProcess.ts";
import { app, createWindow, dialogs, forkWorker, type PreventableEvent, type Window } from "./index.ts";
import documentBridge from "./testing/documentBridge.ts?script";
import { findWindows } from "./testing/findWindows.ts";
import flagsPage from "./testing/flagsPage.ts?script";
import { findWindowProblem, prepareWindows } from "./testing/prepareWindows.ts";
import testBridge from "./testing/testBridge.ts?script";
import { testPages } from "./testing/testPages.ts";
import { waitForKeyboard } from "./testing/waitForKeyboard.ts";
import type { WindowOptions } from "./window/Window.ts";

/**
 * Without a usable desktop this is a text, which both skips the suite below and explains the
 * skipping in the log.
 */
const reason = findWindowProblem();
if (reason) console.warn(`Tests of windows are skipped: ${reason}.`);

describe.skipIf(reason)("windows", () => {
  // These are merged into the pages that `prepareWindows` receives. The added `()` calls the
  // function that the text of `flagsPage` contains.
  const flagsPages = {
    "flags.html": `<!doctype html><title>Flags</title><script src="flags.js"></script>`,
    "flags.js": `${flagsPage}()`,
  };
  beforeAll(() => {
    // Some users have a locale with an old character set, or one that isn't installed. Their files can have Russian
    // names nevertheless.
    process.env.LC_ALL = "ru_RU.KOI8-R";
    // The test of host names depends on this entry: it loads a page from this host, and expects a
    // host that isn't listed to fail.
    app.webHosts = ["named.localhost"];
    return prepareWindows(app, { ...testPages, ...flagsPages });
  });
  // The next window would otherwise open while the browser closes its last window, and compete with the closing ones
  // for the focus.
  afterEach(() => Promise.all(app.windows().map(close)));

  // Subscribes before it destroys the window, so the event can't be missed, and resolves once the
  // window has really closed.
  const close = (window: Window) => {
    const closed = next(window, "closed");
    window.destroy();
    return closed;
  };
  // Resolves when the page has loaded, so scripts can run at once. `options` are spread last and
  // replace the defaults: `open({ offscreen: true, show: false })` gives a hidden window that
  // still has 800 by 500 and the test bridge.
  const open = async (options: Partial<WindowOptions> = {}, page = "page.html"): Promise<Window> => {
    const window = createWindow({ width: 800, height: 500, show: true, bridgeScript: testBridge, ...options });
    await window.page.load(join(app.pageFolder, page), { query: { ui: "ru" } });
    return window;
  };
  // Resolves with the script's last value, or with the result of a promise that the script
  // returns. Several scripts end in `; 0` so that this value is a number and not the port or
  // function that was assigned last.
  const run = (window: Window, script: string) => window.page.mainFrame.evaluate(script);
  // Resolves with the event's arguments as an array, so a message 5 arrives as `[5]`. The
  // subscription starts with the call, which therefore belongs before the action that causes the
  // event. The promise never rejects: if the event doesn't come, the test runs into its timeout.
  const next = (target: { on(name: any, listener: (...event: any[]) => void): unknown }, event: string) =>
    new Promise<any[]>((resolve) => target.on(event, (...details) => resolve(details)));

  /**
   * Sends real keyboard and pointer events. Those of the debugging connection don't trigger the browser's own commands.
   */
  const xdotool = (...words: string[]) =>
    spawnSync("xdotool", words, { encoding: "utf8", timeout: 10_000 }).stdout.trim();

  /** Returns the id of the visible message box, or an empty string. */
  const findBox = async () => (await findWindows(["--onlyvisible", "--class", "zenity"])).join();

  // Ends the page processes of all windows, not of a single one. SIGKILL can't be handled, so a
  // page has no chance to close its connections itself.
  const killPages = async () => {
    for (const { pid, type } of await app.processMetrics()) if (type === "renderer") process.kill(pid, "SIGKILL");
  };

  test("a page has a permanent, secure address and gets the values of its bridge", async () => {
    const window = await open({ pageArguments: ["--first"] });
    // `typeof` gives "undefined" for a name that doesn't exist instead of throwing, so the last
    // value shows that the page has no global `tellShell`.
    expect(await run(window, "[location.href, isSecureContext, windowArguments, typeof tellShell]")).toEqual([
      "http://editor.localhost/page.html?ui=ru",
      true,
      ["--first"],
      "undefined",
    ]);
    // Local storage belongs to an origin. The second window finds the word because its page has
    // the same origin as the first.
    await run(window, "localStorage.setItem('word', 'слово')");
    expect(await run(await open(), "localStorage.getItem('word')")).toBe("слово");
    await expect(run(window, "Promise.reject(new Error('no'))")).rejects.toThrow("no");
  });

  test("a window that is closed before it could open never opens", async () => {
    const window = createWindow({ width: 800, height: 500, bridgeScript: testBridge });
    // Not awaited, so that `destroy` runs before the window has had time to open. The promise has
    // to reject then, or a caller that waits for the page would wait forever.
    const loaded = window.page.load(join(app.pageFolder, "page.html"));
    window.destroy();
    await expect(loaded).rejects.toThrow("closed");
  });

  test("a window closes only after its replacement has opened, as the browser ends with its last window", async () => {
    const first = await open();
    // Kept because the spy replaces the method on the prototype, while the delayed call still has
    // to open a real window.
    const { openWindow } = BrowserProcess.prototype;
    // Delays just the next call, which is that for `second`, as `first` is already open. The mock
    // is a `function` because an arrow function wouldn't receive the browser process as `this`.
    vi.spyOn(BrowserProcess.prototype, "openWindow").mockImplementationOnce(async function (
      this: BrowserProcess,
      ...input
    ) {
      await sleep(300);
      return openWindow.apply(this, input);
    });
    const second = createWindow({ width: 800, height: 500, show: true, bridgeScript: testBridge });
    const events: string[] = [];
    second.on("ready-to-show", () => events.push("second opened"));
    first.on("closed", () => events.push("first closed"));
    const loaded = second.page.load(join(app.pageFolder, "page.html"));
    // Comes while `second` is still held back by the 300 ms. If the shell closed `first`
    // immediately, "first closed" would be the first entry of `events`.
    first.destroy();
    await loaded;
    await expect.poll(() => events).toEqual(["second opened", "first closed"]);
  });

  test("a window has the application's name until its page has loaded", async () => {
    // No page is loaded, so the title that is read from the desktop can't come from a document.
    createWindow({ show: true });
    await expect.poll(() => xdotool("getactivewindow", "getwindowname")).toBe(app.name);
  });

  test("a window loads its page even if a key has stopped the browser's loading before", async () => {
    const window = createWindow({ width: 800, height: 500, show: true, bridgeScript: testBridge });
    // The name shows that the new window is open and active. Before that, Escape would go to
    // another window or to none.
    await expect.poll(() => xdotool("getactivewindow", "getwindowname")).toBe(app.name);
    xdotool("key", "Escape");
    await window.page.load(join(app.pageFolder, "page.html"));
    expect(await run(window, "location.pathname")).toBe("/page.html");
  });

  test("ports send values in both directions, whichever side posts first, and close with their document", async () => {
    const window = await open();
    // Subscribes before the page opens its port, and keeps both arguments: the event with the
    // ports, and the value 5 that the page passes to `openPort`.
    const event = new Promise<[ChannelEvent, unknown]>((resolve) => app.onChannel("echo", (...all) => resolve(all)));
    // The page posts before the main process listens to the port or starts it, so the message has
    // to be kept until then. `port` is assigned without a declaration and thus becomes a global,
    // which the later scripts use.
    await run(window, `port = openPort("echo", 5); port.postMessage({ text: "ё", bytes: new Uint8Array([1, 2]) }); 0`);
    const [{ page, frame, ports }, message] = await event;
    expect([page, frame, ports.length, message]).toEqual([window.page, window.page.mainFrame, 1, 5]);
    const [port] = ports;
    const received = next(port!, "message");
    // Not awaited here, because the message it waits for is posted by the next statement.
    const answer = run(window, "nextMessage(port)");
    // Posts before `start`: a port that doesn't deliver its incoming messages yet can already
    // send.
    port!.postMessage({ list: [1, null, "two"] });
    port!.start();
    expect(await received).toEqual([{ text: "ё", bytes: new Uint8Array([1, 2]) }]);
    expect(await answer).toEqual({ list: [1, null, "two"] });

    const closed = next(port!, "close");
    // The second promise never settles by itself, so the evaluation can end only through the loss
    // of its document.
    const pending = run(window, "location.reload(); new Promise(() => {})");
    await expect(pending).rejects.toThrow();
    await closed;
    expect(() => port!.postMessage(1)).toThrow();
  });

  test("a port that hasn't been started doesn't delay the ports of other windows", async () => {
    const [waiting, other] = [await open(), await open()];
    const event = new Promise<ChannelEvent>((resolve) => waiting.page.onChannel("waiting", resolve));
    await run(waiting, `port = openPort("waiting"); 0`);
    // Taken but deliberately not started until `other` has got its answer. If the ports shared one
    // blocked queue, the echo below would never arrive.
    const [late] = (await event).ports;
    other.page.onChannel("echo", ({ ports: [port] }) => {
      port!.on("message", (message) => port!.postMessage(message));
      port!.start();
    });
    expect(await run(other, `port = openPort("echo"); port.postMessage(1); nextMessage(port)`)).toBe(1);
    // The port was idle during the whole exchange of the other window, and still has to deliver
    // this value.
    late!.postMessage(2);
    late!.start();
    expect(await run(waiting, "nextMessage(port)")).toBe(2);
  });

  test("a port from a subframe has that frame", async () => {
    const window = await open();
    const event = new Promise<ChannelEvent>((resolve) => window.page.onChannel("inner", resolve));
    // The script runs in the main frame but calls the `openPort` of the subframe's own window, and
    // the event has to name that frame. `&& 0` makes the promise resolve with a number instead of
    // the port.
    await run(
      window,
      `new Promise((resolve) => {
      const frame = document.body.appendChild(document.createElement("iframe"));
      frame.onload = () => resolve(frame.contentWindow.openPort("inner", 1) && 0);
      frame.src = "frame.html";
    })`,
    );
    const { frame } = await event;
    expect(frame).not.toBe(window.page.mainFrame);
    expect(frame!.url).toBe("http://editor.localhost/frame.html");
  });

  test("a page and the main process exchange requests, also after a reload, until the page's process ends", async () => {
    const window = createWindow({ width: 800, height: 500, show: true, bridgeScript: documentBridge });
    windowPorts.configure(window, "http://editor.localhost/flags.html");
    const api = featureFlagsAPI(window);
    const flags = { flags: ["dark"], revision: 1 };
    // Registered once, before the page loads. The same handler has to answer the first document,
    // the reloaded one and the one after that.
    api.Connect.handle((_, ok) => ok(flags));
    await window.page.load(join(app.pageFolder, "flags.html"));
    // The second round repeats everything in the reloaded document, so a connection left over from
    // the first document would show up here.
    for (const _ of ["first", "reloaded"]) {
      expect(await run(window, "connect()")).toEqual({ ok: true, payload: flags });
      // The page notes the change but the request stays unanswered, so the promise is still open
      // when the document goes away.
      const answer = api.Changed.ask({ ...flags, revision: 2 });
      // Waits until the request has reached the page. Otherwise the reload could overtake it, and
      // the test would cover an undelivered request instead of an unanswered one.
      await expect.poll(() => run(window, "changed.revision")).toBe(2);
      const ready = next(window.page, "document-ready");
      // The reload may cut off its own evaluation. That rejection is expected and would otherwise
      // be reported as unhandled.
      void run(window, "location.reload()").catch(() => {});
      await expect(answer).rejects.toThrow();
      await ready;
    }
    expect(await run(window, "connect()")).toEqual({ ok: true, payload: flags });
    // The same situation as in the loop, but now the whole process disappears instead of one
    // document.
    const answer = api.Changed.ask(flags);
    await killPages();
    await expect(answer).rejects.toThrow();
  });

  test("a worker communicates with a page directly, and ends when it is killed", async () => {
    const entry = join(process.env.XDG_CONFIG_HOME!, "worker.cjs");
    const source = join(import.meta.dirname, "testing/echoWorker.ts");
    // The worker is started from a JavaScript file, so its TypeScript source is bundled first. For
    // the platform `node`, esbuild writes CommonJS by default, which fits the ending `.cjs`.
    await build({
      entryPoints: [source],
      outfile: entry,
      bundle: true,
      platform: "node",
      target: "node20",
      logLevel: "error",
    });
    const worker = forkWorker(entry, [], { serviceName: "Echo" });
    // A map that contains bytes tells structured copying from JSON, which would turn the map into
    // an empty object. Listening after posting is early enough, since the answer can't arrive
    // within the same turn.
    worker.postMessage({ assets: new Map([[1, new Uint8Array([7])]]) });
    expect(await next(worker, "message")).toEqual([{ assets: new Map([[1, new Uint8Array([7])]]) }]);

    const window = await open();
    const event = new Promise<ChannelEvent>((resolve) => window.page.onChannel("work", resolve));
    // Asks for 20 messages and notes byte 5 of each. `push` returns the new length, so the 20th
    // message resolves the promise, with "0,1,…,19" if none is lost or out of order, and with the
    // length of the last one, 1024 * 1024 bytes.
    const sum = run(
      window,
      `new Promise((resolve) => {
      const port = openPort("work");
      const seen = [];
      port.onmessage = ({ data }) => seen.push(data.bytes[5]) === 20 && resolve([seen.join(), data.bytes.length]);
      port.postMessage(20);
    })`,
    );
    const { ports } = await event;
    // Hands the port over to the worker. From then on it is unusable here, which the check after
    // the sum confirms, so the answers can't have passed through this side of the port.
    worker.postMessage("attach", ports);
    expect(await sum).toEqual([Array.from({ length: 20 }, (_, index) => index).join(), 1024 * 1024]);
    expect(() => ports[0]!.postMessage(1)).toThrow();

    const ended = next(worker, "exit");
    worker.kill();
    await ended;
    expect(() => worker.postMessage(1)).toThrow();
  });

  test("`close` can be prevented, and `destroy` can't", async () => {
    const window = await open();
    // Prevents every request to close and counts it. The window has to survive both ways of
    // asking: the call from the main process and the one from the page.
    const asked = vi.fn((event) => event.prevent());
    window.on("close", asked);
    window.close();
    // Like the close button of the window.
    void run(window, "window.close()");
    await expect.poll(() => asked.mock.calls).toHaveLength(2);
    expect(await run(window, "document.title")).toBe("Page");
    const closed = next(window, "closed");
    window.destroy();
    await closed;
    expect(window.isDestroyed()).toBe(true);
    // Still the two calls from before: `destroy` closes the window without raising `close`, so a
    // listener has no chance to prevent it.
    expect(asked).toHaveBeenCalledTimes(2);
  });

  test("closing a window doesn't affect the others", async () => {
    const window = await open();
    // Asks the browser anew at every call. The names are written into the script as JSON because
    // `run` takes only text.
    const permissions = () => {
      const names = ["clipboard-read", "clipboard-write", "persistent-storage", "local-fonts"];
      const states = `${JSON.stringify(names)}.map((name) => navigator.permissions.query({ name }))`;
      return run(window, `Promise.all(${states}).then((all) => all.map(({ state }) => state).join())`);
    };
    expect(await permissions()).toBe("granted,granted,granted,granted");
    // The other window is first a normal one and then a hidden one. Closing either must neither
    // withdraw the permissions of the remaining page nor stop its address from being served.
    for (const options of [{}, { offscreen: true, show: false }]) {
      const other = await open(options);
      const closed = next(other, "closed");
      other.destroy();
      await closed;
      expect(await permissions()).toBe("granted,granted,granted,granted");
      expect(await run(window, "fetch(location.href).then(({ status }) => status)")).toBe(200);
    }
  });

  test("a page can't be replaced, and no other window opens", async () => {
    const window = await open();
    const opened = vi.fn();
    const navigated = vi.fn();
    window.page.onWindowOpen(opened);
    window.page.on("navigation-started", navigated);
    await run(window, `away.click(); blank.click(); String(open("https://example.com/two"))`);
    // The 300 ms give a navigation time to begin. Without them the checks below could pass before
    // anything had happened.
    await run(window, "location.href = 'file:///etc/hostname'; new Promise((resolve) => setTimeout(resolve, 300))");
    expect(opened.mock.calls).toEqual([["https://example.com/"], ["https://example.com/two"]]);
    expect(navigated).not.toHaveBeenCalled();
    expect(await run(window, "location.pathname")).toBe("/page.html");
    expect(app.windows()).toEqual([window]);
  });

  test("the user can't trigger the browser's own commands", async () => {
    const window = await open();
    // Going back from "#third" to "#second" leaves a history entry on both sides, so Alt+Left and
    // Alt+Right would have somewhere to go. The promise waits for the `popstate` of this first
    // step; from then on, another step would add "left" to `seen`. Control isn't noted, as it
    // would appear before nearly every shortcut.
    await run(
      window,
      `history.pushState(1, "", "#second");
      history.pushState(2, "", "#third");
      history.back();
      field = document.body.appendChild(document.createElement("input"));
      field.value = "text";
      field.focus();
      seen = [];
      for (const name of ["keydown", "wheel"]) {
        document.addEventListener(name, (event) => {
          event.stopPropagation();
          if (event.key !== "Control") seen.push(event.key ?? "wheel");
        });
      }
      document.addEventListener("mouseup", ({ button }) => seen.push(button));
      new Promise((resolve) => (onpopstate = resolve)).then(() => (onpopstate = () => seen.push("left")) && 0)`,
    );
    // Each value would reveal a command that got through: zooming changes the pixel ratio and the
    // inner size, full screen the inner size, a step in the history the hash, and pasting the
    // field.
    const state = () => run(window, "[devicePixelRatio, innerWidth, innerHeight, location.hash, field.value].join()");
    const before = await state();
    await waitForKeyboard(window);
    xdotool("mousemove", "300", "300");
    // The middle button would paste the selected text.
    const keys = [
      "ctrl+a",
      "End",
      "ctrl+equal",
      "ctrl+KP_Add",
      "ctrl+minus",
      "ctrl+r",
      "ctrl+t",
      "F5",
      "F11",
      "alt+Left",
      "alt+Right",
    ];
    for (const key of keys) xdotool("key", key);
    // For X, button 4 is a step of the wheel, which would zoom together with Ctrl, 2 is the middle
    // button, and 8 and 9 go back and forward. The page counts differently and notes the last
    // three as 1, 3 and 4.
    xdotool("keydown", "ctrl", "click", "4", "click", "4", "keyup", "ctrl", "click", "2", "click", "8", "click", "9");
    await expect
      .poll(() => run(window, "seen.join(' ')"))
      .toBe("a End = + - r t F5 F11 Alt ArrowLeft Alt ArrowRight wheel wheel 1 3 4");
    expect([await state(), app.windows()]).toEqual([before, [window]]);
  });

  test("a page whose process ends reports that, and can be loaded again", async () => {
    const window = await open();
    const lost = next(window.page, "process-lost");
    let processId: number | undefined;
    // Finding the process can fail at first, so this is polled until it gives a number. The result
    // is also kept in `processId` for the signal below.
    const findProcess = async () => {
      // The more processor time it has used, the more it differs from other processes.
      await run(window, "{ const end = performance.now() + 50; while (performance.now() < end); }");
      return (processId = await window.page.processId());
    };
    await expect.poll(findProcess).toBeDefined();
    // Started before the process is killed, to show that an evaluation in progress rejects instead
    // of waiting for an answer that can't come.
    const pending = run(window, "new Promise(() => {})");
    process.kill(processId!, "SIGKILL");
    await expect(pending).rejects.toThrow();
    await lost;
    expect(window.page.isCrashed()).toBe(true);
    // Uses the same window again: loading has to bring up a new process and reset the crashed
    // state.
    await window.page.load(join(app.pageFolder, "page.html"));
    expect([window.page.isCrashed(), await run(window, "document.title")]).toEqual([false, "Page"]);
  });

  test("a window whose page hangs can be closed, even after its close button was pressed", async () => {
    const window = await open();
    // Blocks the page's script for good. The evaluation can't finish normally, so it isn't
    // awaited, and its later rejection is ignored.
    run(window, "for (;;);").catch(() => {});
    const { session } = await window.page.open();
    // Has the effect of the close button, whose request the blocked page can't handle. `destroy`
    // then has to work although this closing is still pending.
    session.tell("Page.close");
    const closed = next(window, "closed");
    window.destroy();
    await closed;
  });

  test("loading a missing page rejects, without its query in the message", async () => {
    // Covers both kinds of page: a file that the page folder lacks, and a web address at which
    // this test starts no server.
    const addresses = [join(app.pageFolder, "none.html"), "http://127.0.0.1:9/"];
    for (const [index, address] of addresses.entries()) {
      const window = createWindow({ show: true, isWebPage: index > 0 });
      // Turns success and failure alike into text, so a load that unexpectedly succeeds fails at
      // the comparison below.
      const error = await window.page.load(address, { query: { code: "secret" } }).then(String, String);
      // The lookahead rejects a message in which the value of the query follows anywhere after
      // "Error: ".
      expect(error).toMatch(/^Error: (?!.*secret)/);
    }
  });

  test("a page's download is saved where the user chooses, and the window still asks before it closes", async () => {
    const window = await open();
    const path = join(process.env.XDG_CONFIG_HOME!, "Отчёт.pdf");
    const saveFile = vi.spyOn(dialogs, "saveFile").mockResolvedValue(path);
    const download = (source: Window) =>
      run(
        source,
        `Object.assign(document.createElement("a"), {
          href: URL.createObjectURL(new Blob(["содержимое"])),
          download: "Отчёт.pdf",
        }).click()`,
      );
    await download(window);
    // Reading throws as long as the file doesn't exist, and the poll treats that like a wrong
    // value and tries again.
    await expect.poll(() => readFileSync(path, "utf8")).toBe("содержимое");
    expect(saveFile.mock.calls[0]![0].defaultPath).toMatch(/Отчёт\.pdf$/);

    const errorBox = vi.spyOn(dialogs, "errorBox").mockResolvedValue();
    // `path` is an ordinary file by now, so nothing can be saved below it. That forces the error
    // that the user has to be told about.
    saveFile.mockResolvedValue(join(path, "Отчёт.pdf"));
    await download(await open());
    const told = ["Неверный путь к файлу", expect.stringMatching(/^Отчёт\.pdf\n\nПуть/)];
    await expect.poll(() => errorBox.mock.lastCall).toEqual(told);

    // `window` has had a download by now, and a request to close from its page must still reach
    // the `close` listeners.
    const asked = next(window, "close");
    void run(window, "window.close()").catch(() => {});
    await asked;
  });

  test("a page that asks for files gets those chosen in the desktop's dialog, or none", async () => {
    const window = await open();
    const path = join(process.env.XDG_CONFIG_HOME!, "флаг.png");
    writeFileSync(path, "picture");
    // The first request gets two paths, one per line, and each later one gets `null`. The page
    // therefore hears "picture picture" first and "cancelled" after that.
    const openFile = vi.spyOn(dialogs, "openFile").mockResolvedValue(null).mockResolvedValueOnce(`${path}\n${path}`);
    onTestFinished(() => openFile.mockRestore());
    await run(
      window,
      `heard = [];
      // The browser lets a page ask only when the user has just done something.
      onkeydown = () => {
        const input = Object.assign(document.createElement("input"), { type: "file", multiple: true, accept: "image/png,.png" });
        input.onchange = () => Promise.all([...input.files].map((file) => file.text())).then((all) => heard.push(...all));
        input.oncancel = () => heard.push("cancelled");
        input.click();
      }; 0`,
    );
    await waitForKeyboard(window);
    // A key is lost if the window doesn't have the focus yet.
    const ask = () => {
      // Every attempt asks for files again, so more than one "cancelled" may follow. The pattern
      // below is therefore open at its end, and the interval of a second leaves time for an answer
      // between two keys.
      xdotool("key", "a");
      return run(window, "heard.join(' ')");
    };
    await expect.poll(ask, { interval: 1000 }).toMatch(/^picture picture cancelled/);
    // `accept` names PNG twice, as a type and as a file ending, but the filter must list the
    // extension once.
    expect(openFile.mock.calls[0]![0]).toMatchObject({ multiple: true, filters: [{ extensions: ["png"] }] });
  });

  test("a page that closes just after asking for files opens no dialog", async () => {
    const window = await open();
    const openFile = vi.spyOn(dialogs, "openFile").mockResolvedValue(null);
    onTestFinished(() => openFile.mockRestore());
    await waitForKeyboard(window);
    const { session } = await window.page.open();
    // Bound now, because the spy is about to replace the method on the same object and still needs
    // the real one.
    const ask = session.ask.bind(session);
    // The browser's last response and the event that the page has closed often arrive together.
    const answered = new Promise<void>((resolve) => {
      // Passes calls through, but holds back the answer to `Runtime.callFunctionOn` until the
      // window has closed. The code that asked then continues with a page that no longer exists.
      vi.spyOn(session, "ask").mockImplementation(async (method, params) => {
        const answer = await ask(method, params);
        if (method !== "Runtime.callFunctionOn") return answer;
        window.destroy();
        await next(window, "closed");
        // Runs after the answer has been returned and the promises waiting for it have continued,
        // so a dialog opened by mistake would already be noticed by the check below.
        setImmediate(resolve);
        return answer;
      });
    });
    await run(window, "onkeydown = () => Object.assign(document.createElement('input'), { type: 'file' }).click(); 0");
    xdotool("key", "a");
    await answered;
    expect(openFile).not.toHaveBeenCalled();
  });

  test("a dialog waits for a pause in typing, and returns to the front if its window covers it", async () => {
    const window = await open();
    // Waits for the document's own title, which could otherwise arrive later and replace the one
    // set next.
    await expect.poll(() => window.title()).toBe("Page");
    window.setTitle("Отчёт");
    const active = () => xdotool("getactivewindow");
    await expect.poll(() => xdotool("getactivewindow", "getwindowname")).toBe("Отчёт");
    // The window is remembered by its id, since its title changes during the test.
    const owner = active();
    await waitForKeyboard(window);
    const noteKey = vi.spyOn(window.typing, "noteKey");
    xdotool("key", "a", "ctrl+b");
    // The three key presses are `a`, Ctrl, and `b` with Ctrl held. Just the first is noted as
    // `true`, so a shortcut doesn't count like a typed letter.
    await expect.poll(() => noteKey.mock.calls.flat().slice(-3)).toEqual([true, false, false]);
    // The user may have changed to another window when the dialog appears, and the title may change before they return.
    await waitForKeyboard(await open());
    const paused = withResolvers<void>();
    // Puts the end of the pause into the test's hands: the dialog may appear after
    // `paused.resolve()`, and not before.
    vi.spyOn(window.typing, "pause").mockReturnValue(paused.promise);
    const show = vi.spyOn(zenity, "messageBox");
    const answer = dialogs.messageBox({ type: "question", message: "Save?", buttons: ["Yes", "No"] }, window);
    expect(show).not.toHaveBeenCalled();
    paused.resolve();
    // `active()` and `findBox()` both give an empty text when they find nothing. Without the first
    // condition, two failures would count as a match.
    await expect.poll(async () => active() !== "" && active() === (await findBox())).toBe(true);
    window.setTitle("Отчёт (Изменено)");
    await expect.poll(() => xdotool("getwindowname", owner)).toBe("Отчёт (Изменено)");
    // `--sync` waits until the window is really active, so that it covers the dialog before the
    // keys are sent.
    xdotool("windowactivate", "--sync", owner);
    // The dialog receives keys only after it has returned to the front.
    const pressEscape = () => {
      xdotool("key", "Escape");
      return findBox();
    };
    await expect.poll(pressEscape).toBe("");
    // Escape counts as the answer "No", the button with index 1.
    expect(await answer).toBe(1);
  });

  test("a window gets the focus back when a file is chosen, before the dialog's program has ended", async () => {
    const window = await open();
    await run(window, "typed = ''; onkeydown = ({ key }) => { typed += key; }; 0");
    await waitForKeyboard(window);
    const folder = process.env.XDG_CONFIG_HOME!;
    const [program, pipe] = [join(folder, "zenity"), join(folder, "end")];
    // This program prints the chosen name at once and then blocks in `cat`, as nobody has opened
    // the pipe for writing yet. The choice is thus known while the program still runs.
    writeFileSync(program, `#!/bin/sh\nmkfifo '${pipe}'\necho Отчёт.docx\ncat '${pipe}'`, { mode: 0o755 });
    // Puts the folder first in the search path, so that `zenity` means the script above. The
    // change is undone right after the call, so that later dialogs find the installed program.
    vi.stubEnv("PATH", `${folder}:${process.env.PATH}`);
    const answer = dialogs.openFile({ title: "Open", folder, filters: [] }, window);
    vi.unstubAllEnvs();
    const type = () => {
      xdotool("key", "a");
      return run(window, "typed");
    };
    // The letter can arrive only if the window has the focus again, although the program is still
    // blocked at this point.
    await expect.poll(type).toContain("a");
    // Opening and closing the pipe is enough: `cat` reaches the end of its input and the program
    // exits.
    writeFileSync(pipe, "");
    expect(await answer).toBe("Отчёт.docx");
  });

  test("a dialog that doesn't block leaves focus and window to the user, but stays visible", async () => {
    const window = await open();
    await waitForKeyboard(window);
    await run(window, "typed = ''; onkeydown = ({ key }) => { typed += key; }; 0");
    // Installed after the window has got the keyboard, so `moves` begins with the dialog's effect:
    // "left " when it takes the focus and "back " when the window regains it.
    await run(window, "moves = ''; onblur = () => { moves += 'left '; }; onfocus = () => { moves += 'back '; }; 0");
    const owner = xdotool("getactivewindow");
    const options = { type: "warning", message: "Wait?", buttons: ["Yes", "No"], leavesFocus: true } as const;
    const answer = dialogs.messageBox(options, window);
    await expect.poll(findBox).not.toBe("");
    // The dialog has the focus for a moment, in which a typed space would press its button.
    await expect.poll(() => run(window, "moves")).toMatch(/left back $/);
    // Keys can be lost while the focus returns to the window.
    const type = () => {
      xdotool("type", "a b");
      return run(window, "typed");
    };
    // The text contains a space on purpose. In the dialog it would press a button, so its arrival
    // in the page shows that the keys go to the window.
    await expect.poll(type).toContain("a b");
    // The pointer is in the middle of the screen, where dialogs open.
    xdotool("mousemove", "640", "450");
    // The output includes the id of the window under the pointer. An unchanged output after the
    // owner was activated means that the dialog is in front again.
    const inFront = () => xdotool("getmouselocation", "--shell");
    const frame = inFront();
    xdotool("windowactivate", "--sync", owner);
    await expect.poll(inFront).toBe(frame);
    // The window may take the focus back at that moment.
    const dismiss = async () => {
      // Activates the dialog and presses Escape within one command, which leaves the window little
      // time in between. If it is too quick nevertheless, the poll tries again.
      xdotool("windowactivate", await findBox(), "key", "Escape");
      return findBox();
    };
    await expect.poll(dismiss).toBe("");
    expect(await answer).toBe(1);
    await expect.poll(() => xdotool("getactivewindow")).toBe(owner);
  });

  test("a dialog that waits until the user stops typing doesn't take the focus from another window", async () => {
    const window = await open();
    await waitForKeyboard(window);
    const stopped = withResolvers<void>();
    // Makes the window appear to be in use for writing, the condition under which "ifWriting" has
    // to leave the focus alone.
    vi.spyOn(window.typing, "isWriting").mockReturnValue(true);
    const stop = vi.spyOn(window.typing, "stop").mockReturnValue(stopped.promise);
    const options = { type: "warning", message: "Wait?", buttons: ["Yes", "No"], leavesFocus: "ifWriting" } as const;
    void dialogs.messageBox(options, window);
    // Shows that the dialog has begun to wait for the end of typing. The other window must open
    // during that wait, not before it.
    await expect.poll(() => stop.mock.calls.length).toBe(1);
    await waitForKeyboard(await open());
    const active = xdotool("getactivewindow");
    stopped.resolve();
    // Gives the dialog time to take the focus.
    await sleep(500);
    expect(xdotool("getactivewindow")).toBe(active);
  });

  test("every navigation of a web page is checked, and its data isn't kept", async () => {
    // `/done` redirects to an address of the application's own scheme, `/missing` answers 404, and
    // other paths answer 200. A status in the list below thus tells which kind of answer was
    // reported.
    const site = createServer((request, response) => {
      if (request.url === "/done") response.writeHead(302, { Location: "zorvy://authorization/?code=1" });
      else response.writeHead(request.url === "/missing" ? 404 : 200, { "Content-Type": "text/html" });
      response.end(`<title>${request.url}</title>`);
    });
    // Port 0 lets the system choose a free port, which is known only after the server has begun to
    // listen.
    await new Promise<void>((resolve) => site.listen(0, "127.0.0.1", resolve));
    const origin = `http://127.0.0.1:${(site.address() as AddressInfo).port}`;
    // Hides the outer `open` within this test: these windows show web pages, get no bridge script,
    // and record what happens in `seen`.
    const open = async () => {
      const window = createWindow({ width: 600, height: 500, show: true, isWebPage: true });
      const seen: string[] = [];
      const record =
        (name: string) =>
        (event: PreventableEvent, { url }: { url: string }) => {
          seen.push(`${name} ${url.replace(origin, "")}`);
          if (url.includes("forbidden") || url.startsWith("zorvy:")) event.prevent();
        };
      window.page.on("navigating", record("navigating"));
      window.page.on("redirecting", record("redirecting"));
      window.page.on("navigated", ({ httpStatus }) => seen.push(`${httpStatus}`));
      window.page.onWindowOpen((url) => seen.push(`open ${url.replace(origin, "")}`));
      await window.page.load(`${origin}/start`);
      return { window, seen };
    };
    const { window, seen } = await open();
    // Waits for the expected last entry. It has to differ from the entry before it, or the poll
    // would succeed before the navigation has begun.
    const go = async (address: string, last: string) => {
      void run(window, `location.href = "${address}"`).catch(() => {});
      await expect.poll(() => seen.at(-1)).toBe(last);
    };
    await run(window, `localStorage.setItem("account", "me"); open("/window"); typeof tellShell`);
    await go("/forbidden", "navigating /forbidden");
    // The status is reported before the new document is ready. The next script has to run in that
    // document and not in the one being replaced.
    const ready = next(window.page, "document-ready");
    await go("/missing", "404");
    await ready;
    await go("zorvy://close", "navigating zorvy://close");
    await go("/done", "redirecting zorvy://authorization/?code=1");
    // The load by the main process adds just its status, without "navigating". A prevented
    // navigation has no status after it, and `/done` is checked twice: as a navigation and again
    // at its redirect.
    expect(seen).toEqual([
      "200",
      "open /window",
      "navigating /forbidden",
      "navigating /missing",
      "404",
      "navigating zorvy://close",
      "navigating /done",
      "redirecting zorvy://authorization/?code=1",
    ]);
    window.destroy();
    // The data has to disappear with the last window, so the new one opens only after the old one
    // is gone.
    await expect.poll(() => app.windows()).toEqual([]);
    expect(await run((await open()).window, `localStorage.getItem("account")`)).toBeNull();
    site.close();
  });

  test("only the hosts that the application allows are resolved", async () => {
    const site = createServer((_, response) => response.end("text"));
    await new Promise<void>((resolve) => site.listen(0, "127.0.0.1", resolve));
    const { port } = site.address() as AddressInfo;
    // Both hosts are tried with the port of the same running server, so the difference in the
    // result comes from the name alone.
    const load = (host: string) =>
      createWindow({ width: 600, height: 500, show: true, isWebPage: true }).page.load(`http://${host}:${port}/`);
    await load("named.localhost");
    await expect(load("other.localhost")).rejects.toThrow("ERR_NAME_NOT_RESOLVED");
    site.close();
  });

  test("a hidden page has its size, and continues to animate", async () => {
    await open();
    const window = await open({ offscreen: true, show: false, width: 900, height: 700 });
    // Asks for the second frame from within the first: it arrives only if the page continues to
    // animate.
    const frames = "new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)))";
    expect(await run(window, `${frames}.then(() => [innerWidth, innerHeight])`)).toEqual([900, 700]);
    expect(window.isVisible()).toBe(false);
  });

  test("windows have the requested size", async () => {
    const window = await open({ width: 640, height: 480, contentSizing: true });
    await expect.poll(() => window.contentSize()).toEqual({ width: 640, height: 480 });
    window.maximize();
    // Compares state and width in one poll, since the desktop may report the window as maximized
    // before its content has the new size.
    await expect.poll(() => [window.isMaximized(), window.contentSize().width]).toEqual([true, 1280]);
    window.restore();
    await expect.poll(() => [window.isMaximized(), window.contentSize().width]).toEqual([false, 640]);
  });
});

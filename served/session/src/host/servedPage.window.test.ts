/*
 * Drives web pages in browser windows against a test server, to check how they open, sync, go
 * offline, lose rights and handle refused edits. The tests share one `site`, and they simulate
 * trouble by replacing its handlers, its `serve` function or its data while a page is open. What a
 * test replaces must be put back, or later tests would meet it too. Typed keys go in through a
 * window, and the results are read from the page's text or from the bundles that the server has
 * stored.
 */
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { DrivenDocument, type DrivenWindow, DrivenWorkbook, makeDocument } from "@zorvy/main/testing";
import { TestErrorResponse } from "@zorvy/session-client/testing";
import { withResolvers } from "@zorvy/utils";
import { workbookFile } from "@zorvy/workbook/testing";
import { afterAll, afterEach, beforeAll, describe, expect, onTestFinished, test } from "vitest";
import { openWindow, type SharedFile, switchNetwork, TestSite } from "../testing/index.ts";

/**
 * Creates a new object for each call, so a test can change `canEdit` of its own user while the
 * page is open, without affecting other tests.
 */
const makeUser = (id: number) => ({ id, name: `User ${id}`, canEdit: true });

describe.skipIf(findWindowProblem())("a served web page", () => {
  let site: TestSite;
  // Windows that `open` has created. A test that gets its window in another way must close it
  // itself.
  const windows: DrivenDocument[] = [];

  beforeAll(async () => {
    site = await TestSite.start();
  });
  afterEach(async () => {
    // `splice(0)` also empties the list, so that no window is closed again after the next test.
    for (const window of windows.splice(0)) await window.close();
  });
  afterAll(() => site.close());

  // The name is also the document's text: `share("Act")` is read back as `Act¶`.
  const share = (name: string) => site.share(`${name}.docx`, makeDocument([name]), { editing: "crdt" });
  const open = async (file: SharedFile, user = makeUser(1)) => {
    const window = await DrivenDocument.of(await site.open(file, user));
    windows.push(window);
    return window;
  };
  // Takes the first `|` out of the driver's text, so that expected values hold just the text and
  // its `¶`.
  const textIn = async (window: DrivenDocument) => (await window.text()).replace("|", "");
  // `text` is put into a string literal of the page's script without escaping, so it must not
  // contain double quotes or backslashes.
  const seeText = (window: DrivenDocument, text: string) =>
    window.waitFor(`document.body.textContent.includes("${text}")`);

  test("keeps syncing after its token expires, its session is replaced, and its network was offline", async () => {
    const file = await share("Act");
    const [anna, boris] = [await open(file), await open(file, makeUser(2))];
    site.server.expireTokens();
    await anna.type("1");
    await expect.poll(() => textIn(boris)).toBe("1Act¶");
    site.server.startSession(file.document.requestPath);
    await anna.type("2");
    await expect.poll(() => textIn(boris)).toBe("12Act¶");

    // The bundles that the snapshot lacks are loaded first.
    Object.assign(file.document.files, { "metadata.json": { criticalFrontier: [], requiredBundleIds: [1] } });
    // A malformed `json` parameter is harmless if the address still has the document and a token.
    const { addressFor } = site;
    // `%7B` is an encoded `{`, so the parameter now starts with `{{`, which no JSON does. `site`
    // is shared, so the method is put back right after the page has opened.
    site.addressFor = (...args) => addressFor.apply(site, args).replace("json=%7B", "json=%7B%7B");
    const late = await open(file, makeUser(3));
    site.addressFor = addressFor;
    // Read without polling: opening waits for the latest edits before it shows the document, so
    // they must be there at once.
    expect(await textIn(late)).toBe("12Act¶");

    const network = (await anna.session()).ask.bind(await anna.session());
    // A throughput of -1 means no limit, so the two calls below differ just in `offline`.
    const conditions = { latency: 0, downloadThroughput: -1, uploadThroughput: -1 };
    await network("Network.enable", {});
    await network("Network.emulateNetworkConditions", { ...conditions, offline: true });
    // Wait for the notice before Boris types. Otherwise his edit could still arrive over the old
    // connection, and nothing would be caught up.
    await seeText(anna, "Проблемы с интернетом");
    await boris.type("3");
    await network("Network.emulateNetworkConditions", { ...conditions, offline: false });
    await seeText(anna, "Интернет-соединение восстановлено");
    await expect.poll(() => textIn(anna)).toBe("123Act¶");
  });

  describe.each([
    {
      name: "text",
      make: () => share("Deed"),
      keys: ["1", "2", "3"],
      // Anna's `1` is in the document before Boris opens it. His `2` and `3` go in at the start,
      // which gives `231Deed¶`.
      read: async (window: DrivenWindow) => textIn(await DrivenDocument.of(window)),
      expected: "231Deed¶",
    },
    {
      name: "workbook",
      // Anna enters 1 in A1. Boris moves to B1 with Tab and types `2` without finishing the cell,
      // then `3` and Enter in a later phase of loading. The result `23` shows that both keys went
      // into the same entry.
      make: async () => site.share("Deed.xlsx", await workbookFile({ sheets: { Deed: "<sheetData/>" } })),
      keys: ["1\n", "\t2", "3\n"],
      read: async (window: DrivenWindow) => {
        const workbook = await DrivenWorkbook.of(window);
        return `${await workbook.displayedText("A1")} ${await workbook.displayedText("B1")}`;
      },
      expected: "1 23",
    },
  ])("with a $name", ({ make, keys, read, expected }) => {
    const isOpening = `!!document.querySelector(".zrv-starting-screen")`;

    test("shows the edits of other users first, then applies the keys that were pressed while it was loading", async () => {
      const file = await make();
      const anna = await site.open(file, makeUser(1));
      onTestFinished(() => anna.close());
      await anna.type(keys[0]!);
      // Anna's edit must be on the server before requests for bundles are held up, since it is
      // what the other two pages have to catch up on.
      await expect.poll(() => file.document.bundles).toHaveLength(1);

      const { handlers } = site.server;
      const { getBundles } = handlers;
      onTestFinished(() => void Object.assign(handlers, { getBundles }));
      const answered = withResolvers();
      let waiting = 0;
      // Holds back the answers until `answered` is resolved. `waiting` counts the requests, which
      // tells the test how far a page has got: 1 for Vera's, 2 once Boris's page asks too.
      handlers.getBundles = async (call) => {
        waiting++;
        await answered.promise;
        return getBundles!(call);
      };
      // The page can't become ready while the answer is held back, so the test only starts opening
      // it.
      const vera = await site.startOpening(file, makeUser(3));
      onTestFinished(() => vera.close());
      await expect.poll(() => waiting).toBe(1);
      expect(await vera.evaluate(isOpening)).toBe(true);
      // Offline, the web page shows the document without waiting for the latest edits.
      await switchNetwork(false, vera);
      // Going offline sets a restriction, which ends the wait in `SessionHost` before its limit of
      // 10 seconds.
      await vera.waitFor(`!${isOpening}`);

      const { serve } = site.server;
      const scripts = withResolvers();
      site.server.serve = async (request) => {
        // Delay a single script only: delayed requests for all of them would use up the browser's connections, and the
        // styles couldn't load.
        if (/\/index-[^/]*\.js$/.test(request.url)) await scripts.promise;
        return serve(request);
      };
      const boris = await openWindow("Boris");
      onTestFinished(() => boris.close());
      // Not awaited yet, because the input below has to arrive while the page is still loading.
      // The script that is held back is released further down.
      const loading = boris.window.page.load(site.addressFor(file, makeUser(2)));
      // The browser discards all input until the first text or picture has been painted.
      const hasContent = `!!performance.getEntriesByName("first-contentful-paint").length`;
      // An evaluation that fails counts as not painted yet, so that polling goes on.
      await expect.poll(() => boris.evaluate(hasContent).catch(() => false)).toBe(true);
      // The double clicks hit places outside the document. They must not divert the keys that
      // follow.
      const clickAndType = async (text: string) => {
        for (const place of [".zrv-toolbar", ".zrv-starting-screen"]) await boris.doubleClick(place);
        await boris.type(text);
      };
      // This text goes into the search bar, which is loaded much later.
      await boris.press("Mod+KeyF");
      // If the shortcut before it was lost or applied too late, this word would end up in the
      // document and `expected` wouldn't match.
      await boris.type("nowhere");
      await boris.press("Escape");
      await clickAndType(keys[1]!);
      scripts.resolve();
      site.server.serve = serve;
      await loading;
      // The page's code now runs and waits for the latest edits, so the next keys are pressed in a
      // second phase: after the scripts have loaded, but before the document is visible.
      await expect.poll(() => waiting).toBe(2);
      await clickAndType(keys[2]!);
      // This holds for at most `MAX_CATCH_UP_MS` after the page began to wait. Slower steps before
      // this line would make the document appear without Anna's edit.
      expect(await boris.evaluate(isOpening)).toBe(true);
      answered.resolve();
      await expect.poll(() => boris.isReady()).toBe(true);
      // No polling here: `SessionHost` sets its ready mark after it has released the held input,
      // so the keys must already be applied.
      expect(await read(boris)).toBe(expected);
    });
  });

  test("can open dialogs and show bold text while offline, even if it hasn't used them before", async () => {
    const window = await open(await share("Offer"));
    // `preloadForOffline` sets this mark at its very end, after code and fonts. Going offline
    // earlier would interrupt the preloading that is tested here.
    await window.waitFor(`performance.getEntriesByName("zorvy:loadedForLater").length`);
    await switchNetwork(false, window);
    const hasBold = `[...document.fonts].some(({ weight, status }) => weight === "700" && status === "loaded")`;
    expect(await window.evaluate(hasBold)).toBe(true);
    await window.choose("format", "openParagraphDialog");
    await window.find("[role=dialog]");
  });

  test("switches to viewing if the user loses the right to edit or the server's settings demand it", async () => {
    const file = await share("Letter");
    const user = makeUser(1);
    const window = await open(file, user);
    user.canEdit = false;
    await window.type("1");
    await window.waitFor(`document.querySelector(".zrv-header").textContent.includes("Просмотр")`);
    await window.type("2");
    // The `1` was typed before the page knew of the lost right, so it stays in the text though it
    // isn't saved. The `2` came in viewing mode and changes nothing.
    expect(await textIn(window)).toBe("1Letter¶");
    expect(await window.textOf(".zrv-header")).toContain("Не сохранено");
    // Once the right to edit is back, the edits that were made in between are sent.
    user.canEdit = true;
    site.server.closeSockets(file.document.requestPath);
    await window.choose("view", "setMode.Edit");
    // One bundle arrives, for the `1` that the page has kept since the refusal.
    await expect.poll(() => file.document.bundles).toHaveLength(1);

    const staticSettings = { editingMode: "view", renameEnabled: false };
    // This user may edit, so it is the server's setting alone that leads to viewing.
    const viewed = await open(await site.share("Viewed.docx", makeDocument(["Viewed"]), { staticSettings }));
    await viewed.type("1");
    expect([await viewed.textOf(".zrv-header"), await textIn(viewed)]).toEqual([
      expect.stringContaining("Просмотр"),
      "Viewed¶",
    ]);
  });

  test("reconnects if the session no longer knows it, and reports an edit that the server rejects", async () => {
    const file = await share("Bill");
    const window = await open(file);
    const { handlers, asked } = site.server;
    const { exchangeNonConflict, updateNonConflict } = handlers;
    // Replaces both handlers that receive edits, so that an edit is refused whichever of them the
    // page uses.
    const refuse = (status: number) => {
      handlers.updateNonConflict = handlers.exchangeNonConflict = () => {
        throw new TestErrorResponse(status);
      };
    };
    // `SessionHost` answers a 404 with a reconnect and keeps the edit, which is sent once the
    // handlers work again. A 400, used below, isn't among the statuses that reconnect, so it leads
    // to the warning.
    refuse(404);
    // Forget earlier requests, so that a `reconnect` in the list can only come after this point.
    asked.length = 0;
    await window.type("1");
    await expect.poll(() => asked).toContain("reconnect");
    Object.assign(handlers, { exchangeNonConflict, updateNonConflict });
    await expect.poll(() => file.document.bundles).toHaveLength(1);
    refuse(400);
    await window.type("2");
    await seeText(window, "Скопируйте содержимое");
    Object.assign(handlers, { exchangeNonConflict, updateNonConflict });
    // The refused `2` stays in the page for the user to copy, while the server still has just the
    // bundle with the `1`.
    expect([await textIn(window), file.document.bundles.length]).toEqual(["12Bill¶", 1]);
  });

  test("says when its document isn't ready yet, or was opened in another editor", async () => {
    const file = await share("Plan");
    const { handlers } = site.server;
    // A copy is needed because the test changes `handlers` itself. `Object.assign` then puts the
    // old functions back into the same object.
    const usual = { ...handlers };
    handlers.pollStatusSync = () => ({});
    const waiting = await site.startOpening(file, makeUser(2));
    await waiting.waitFor(`document.body.textContent.includes("ещё готовит документ")`);
    await waiting.close();
    Object.assign(handlers, usual);

    const window = await open(file);
    handlers.updateNonConflict = handlers.exchangeNonConflict = () => {
      throw new TestErrorResponse(404);
    };
    // The 404 above makes the page reconnect, and this answer tells it why that can't work.
    handlers.reconnect = () => {
      throw new TestErrorResponse(409, { persistentError: true, reason: "TOGGLE_EDITOR" });
    };
    await window.type("1");
    await window.find("[data-testid=editor-switched]");
    // The handlers must work again before the click, or the edit would be refused once more.
    Object.assign(handlers, usual);
    await window.click("[data-testid=editor-switched] button");
    await expect.poll(() => file.document.bundles).toHaveLength(1);
  });

  test.each<[string, (file: SharedFile) => void]>([
    [
      "the server has lost its history",
      ({ document }) => {
        // The new session knows nothing of the one in which the page was opened.
        document.sessions.length = 0;
        document.startSession();
      },
    ],
    [
      "a bundle is malformed",
      ({ document }) => document.store({ bundle: [{ frontier: "?" }], transmissionId: "1" }, 2, false),
    ],
  ])("keeps its text, so that the user can copy it, if %s", async (name, spoil) => {
    const file = await share(name);
    const window = await open(file);
    spoil(file);
    // The damage is done while the page is open. Closing its sockets makes it meet the damage when
    // it connects again.
    site.server.closeSockets(file.document.requestPath);
    await seeText(window, "Скопируйте содержимое");
    await window.type("1");
    // The `1` is missing on purpose: the page no longer accepts edits, but still shows its text.
    expect(await textIn(window)).toBe(`${name}¶`);
  });

  test("reports only once that the spelling check can't be loaded, and starts it when the network allows", async () => {
    const { serve } = site.server;
    onTestFinished(() => void (site.server.serve = serve));
    let refusals = 0;
    site.server.serve = (request) => {
      const isEngine = request.headers.get("sec-fetch-dest") === "worker";
      // Refuses the first request for the `AutoSpellcheck-` script and all requests for worker
      // scripts. Once `refusals` is 1, that first script is served, so later failures come from
      // the worker.
      if (!isEngine && (refusals || !request.url.includes("/AutoSpellcheck-"))) return serve(request);
      refusals++;
      return new Response(null, { status: 503 });
    };
    // A new user, for whom the browser has cached no files.
    const window = await open(await share("превет"), makeUser(9));
    await seeText(window, "Проверка орфографии недоступна");
    await window.click("[data-testid=toast] button");
    const before = refusals;
    // Waits for at least two more failed attempts, so that the next line proves that repeated
    // failures stay silent.
    await expect.poll(() => refusals, { timeout: 20_000 }).toBeGreaterThan(before + 1);
    expect(await window.evaluate(`document.body.textContent.includes("Проверка орфографии недоступна")`)).toBe(false);
    site.server.serve = serve;
    // The document's word is misspelt, so a mark is drawn as soon as the check runs.
    await window.find(`[data-layer="spelling"] path`);
  });

  test("saves a new name, mode and setting on the server, and has them when it is opened again", async () => {
    const file = await share("Draft");
    const user = makeUser(1);
    const window = await open(file, user);
    // Three clicks select the whole name, so that typing replaces it.
    await window.click(".zrv-file input", { count: 3 });
    await window.type("Final\n");
    await expect.poll(() => file.document.resourceName).toBe("Final.docx");
    await window.choose("review", "autoSpelling");
    site.server.asked.length = 0;
    await window.choose("view", "setMode.View");
    // Viewing mode must ignore this key. If it didn't, the last line of the test would find
    // `11Draft¶`.
    await window.type("1");
    await expect.poll(() => site.server.asked).toContain("changeMode");

    // The first window stays open in viewing mode. The new page of the same user has to get name,
    // mode and setting from the server.
    const next = await open(file, user);
    expect(await next.textOf(".zrv-header")).toMatch(/Final.*Просмотр/);
    await next.choose("review");
    await next.find(`[data-action="autoSpelling"][aria-checked="false"]`);
    await next.press("Escape", "Escape");
    await next.choose("view", "setMode.Edit");
    // Wait for the new mode to show, since a key pressed while still viewing would be lost.
    await expect.poll(() => next.textOf(".zrv-header")).toContain("Редактирование");
    await next.type("1");
    // The first window still receives edits although it is in viewing mode.
    await expect.poll(() => textIn(window)).toBe("1Draft¶");
  });
});

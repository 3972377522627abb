/*
 * Drives real windows against a test server to check what becomes of edits made without a network
 * or in web pages that are killed. One site serves all tests, while each test shares a document of
 * its own before it opens windows. Tests replace server handlers to withhold or change answers,
 * and the cleanup after each test closes the windows and puts the handlers back.
 */
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { DrivenDocument, makeDocument } from "@zorvy/main/testing";
import { TestErrorResponse } from "@zorvy/session-client/testing";
import { withResolvers } from "@zorvy/utils";
import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from "vitest";
import { isStored, killWindow, type SharedFile, switchNetwork, TestSite } from "../testing/index.ts";

const ANNA = { id: 1, name: "Anna", canEdit: true };
const BORIS = { id: 2, name: "Boris", canEdit: true };
/**
 * The handlers whose answers are withheld from Anna in the test of killed web pages.
 */
const SENDING = ["exchange", "exchangeNonConflict", "update", "updateNonConflict"] as const;

describe.skipIf(findWindowProblem())("offline", () => {
  let site: TestSite;
  let file: SharedFile;
  let windows: DrivenDocument[] = [];
  let usual: TestSite["server"]["handlers"];
  beforeAll(async () => {
    site = await TestSite.start();
    // A service worker is only installed if the server's settings allow it.
    site.server.staticSettings = {};
    // A copy is needed because tests assign to the properties of the same `handlers` object.
    usual = { ...site.server.handlers };
  });
  afterEach(async () => {
    for (const window of windows) await window.close();
    // Tests loop over this list and slice it by position, so windows of an earlier test must not
    // remain in it.
    windows = [];
    Object.assign(site.server.handlers, usual);
    vi.restoreAllMocks();
  });
  afterAll(() => site.close());

  const share = async (editing: "crdt" | "legacy") => {
    file = await site.share(`${expect.getState().currentTestName}.docx`, makeDocument(["one two"]), { editing });
  };
  const open = async (user = ANNA) => {
    const window = await DrivenDocument.of(await site.open(file, user));
    windows.push(window);
    return window;
  };
  // One mark is removed, which is enough for a caret: “oneA| two¶” becomes “oneA two¶”.
  const textOf = async (window: DrivenDocument) => (await window.text()).replace(/[|[\]]/, "");

  describe.each(["crdt", "legacy"] as const)("a text document with %s editing", (editing) => {
    test("can be edited in the tab that was used last, and gets the edits of other users when the network is back", async () => {
      await share(editing);
      const [first, second, boris] = [await open(), await open(), await open(BORIS)];
      await second.select("one| two");
      await second.type("A");
      await expect.poll(() => textOf(boris)).toBe("oneA two¶");

      // Only Anna's two tabs lose the network. Boris stays connected and can make a concurrent
      // edit.
      await switchNetwork(false, first, second);
      await second.type("B");
      // The disabled button shows that the tab which wasn't used last has stopped accepting edits,
      // so “refused” must not turn up in any text.
      await first.waitFor(`document.querySelector("[data-action=bold]").disabled`);
      await first.type("refused");
      await second.type("C");
      await boris.select("one|A");
      await boris.type("D");
      const texts = [await textOf(first), await textOf(second), await textOf(boris)];
      expect(texts).toEqual(["oneA two¶", "oneABC two¶", "oneDA two¶"]);
      await switchNetwork(true, first, second);
      // D stands before ABC because Boris typed it between “one” and the A that he had already
      // received.
      for (const window of windows) await expect.poll(() => textOf(window)).toBe("oneDABC two¶");
    });

    test("has the text that was typed just before its web page was closed", async () => {
      await share(editing);
      const [anna, boris] = [await open(), await open(BORIS)];
      await boris.select("two|");
      await boris.insertText(" three");
      await boris.close();
      // Anna's window stays open throughout, so it shows whether the text reached the server
      // although its author's page was closed at once.
      await expect.poll(() => textOf(anna)).toBe("one two three¶");
      expect(await textOf(await open(BORIS))).toBe("one two three¶");
    });

    test("has the unsent text of killed web pages exactly once, even if the next web page is killed as well", async () => {
      await share(editing);
      const [anna, other, boris] = [await open(), await open(), await open(BORIS)];
      const { handlers } = site.server;
      for (const name of SENDING) {
        handlers[name] = async (call) => {
          // The server carries out the call first, and then Anna's pages never get the receipt.
          // They can't tell whether their edits have arrived, so sending them again could insert
          // them twice.
          const receipt = await usual[name]!(call);
          return call.user.id === ANNA.id ? new Promise(() => {}) : receipt;
        };
      }
      await anna.select("one| two");
      await other.select("two|");
      await other.type("E");
      // Waiting for one bundle here and two below makes sure that both E and A are on the server
      // before the network is cut.
      await expect.poll(() => file.document.bundles).toHaveLength(1);
      await anna.type("A");
      await expect.poll(() => file.document.bundles).toHaveLength(2);
      await switchNetwork(false, anna, other);
      await anna.type("BC");
      await boris.type("D");
      await expect.poll(() => textOf(boris)).toBe("DoneA twoE¶");
      // The page may be killed only when its last letter is stored, or there would be nothing to
      // recover BC from.
      await anna.waitFor(isStored("C"));
      await killWindow(anna);
      await killWindow(other);

      const asked = withResolvers();
      // This request is never answered, so the next page is still opening when it is killed, with
      // the unsent edits already in its reach.
      handlers.getSessions = () => {
        asked.resolve();
        return new Promise(() => {});
      };
      const next = await site.startOpening(file, ANNA);
      await asked.promise;
      await killWindow(next);

      // The pages opened from here on need real answers to load and to send what is left.
      Object.assign(handlers, usual);
      await open();
      await open();
      // The first two windows were killed. The rest are Boris's and the two new ones, which must
      // all agree.
      for (const window of windows.slice(2)) await expect.poll(() => textOf(window)).toBe("DoneABC twoE¶");
    });
  });

  test.each([
    { snapshot: "still there", shown: "DoneABC two¶" },
    { snapshot: "gone", shown: "Done two¶" },
  ])(
    "a text document is opened from the snapshot that its unsent edits are based on if that is $snapshot",
    async ({ shown }) => {
      await share("legacy");
      const [anna, boris] = [await open(), await open(BORIS)];
      await anna.select("one| two");
      await switchNetwork(false, anna);
      await anna.type("ABC");
      await anna.waitFor(isStored("C"));
      await boris.type("D");
      await expect.poll(() => file.document.bundles).toHaveLength(1);
      await killWindow(anna);

      // Stands in for a newer snapshot, which already contains Boris's D.
      const later = await site.share("later.docx", makeDocument(["Done two"]), { editing: "legacy" });
      const { handlers } = site.server;
      handlers.pollStatusSync = async (call) => {
        const status = (await usual.pollStatusSync!(call)) as { info: object };
        // The server now names snapshot 1 as the current one, though Anna's stored edits were made
        // on the one before it.
        return { ...status, info: { ...status.info, currentSnapshotIndex: 1, currentSnapshotBundleId: 1 } };
      };
      handlers.downloadSnapshotFilePost = (call) => {
        if (call.body.snapshotIndex === 1)
          return usual.downloadSnapshotFilePost!({ ...call, document: later.document });
        // Without the older snapshot, ABC can't be placed in the document. The page then opens
        // with “Done two” and shows ABC in a notice.
        if (shown === "Done two¶") throw new TestErrorResponse(404);
        return usual.downloadSnapshotFilePost!(call);
      };
      const again = await open();
      expect(await textOf(again)).toBe(shown);
      if (shown === "Done two¶") expect(await again.textOf(".tessel-toaster")).toContain("ABC");
    },
  );

  test("the unsent edits of a user aren't sent by another user of the same browser", async () => {
    await share("crdt");
    const anna = await open();
    await anna.select("one| two");
    await switchNetwork(false, anna);
    await anna.type("A");
    await anna.waitFor(isStored("A"));
    await killWindow(anna);
    const address = vi.spyOn(site, "addressFor");
    // The inner call runs before the mocked value is set, so it still returns the real address.
    // The changed one, in which Boris's page is given Anna's number, is used for a single call.
    address.mockReturnValueOnce(site.addressFor(file, BORIS).replace("user2", "user1"));
    expect(await textOf(await open(BORIS))).toBe("one two¶");
    // Anna still gets her A, so opening the page as Boris has neither sent nor removed it.
    const again = await open();
    await expect.poll(() => textOf(again)).toBe("oneA two¶");
  });

  test("a reloaded web page shows its document with the unsent edits when the network is back", async () => {
    await share("crdt");
    const anna = await open();
    // The reload below happens without a network, so the page must first report that it can be
    // reloaded offline.
    await anna.waitFor(`performance.getEntriesByName("zorvy:reloadableOffline").length`);
    await anna.select("one| two");
    const cut = vi.spyOn(site.server, "answer").mockResolvedValue(undefined);
    await switchNetwork(false, anna);
    await anna.type("A");
    await expect.poll(() => textOf(anna)).toBe("oneA two¶");
    await (await anna.session()).ask("Page.reload", {});
    // Evaluating can fail while the page is being replaced. That counts as “not yet”, and the poll
    // goes on.
    const isOpening = () => anna.evaluate(`!!document.querySelector(".zrv-starting-screen")`).catch(() => false);
    await expect.poll(isOpening).toBe(true);
    cut.mockRestore();
    await switchNetwork(true, anna);
    await expect.poll(() => anna.isReady()).toBe(true);
    expect(await textOf(await DrivenDocument.of(anna))).toBe("oneA two¶");
  });
});

/*
 * Drives editor windows of two users against a test server, and checks at which moment each of
 * them sees a picture. A typical test adds a picture in Anna's window, takes its id from the
 * server's document, and then reports the result of the check under that id. The tests of text
 * documents share one file and two windows per editing mode, so they count pictures relative to
 * what is already there. The other tests open files of their own.
 */
import { tmpdir } from "node:os";
import { join } from "node:path";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import {
  addPicture,
  DrivenDocument,
  DrivenWorkbook,
  drawPicture,
  makeDocument,
  writeToClipboard,
} from "@zorvy/main/testing";
import { fromBase64 } from "@zorvy/utils";
import { workbookFile } from "@zorvy/workbook/testing";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { embedPictures } from "../testing/embedPictures.ts";
import { FramedDocument, killWindow, type SharedFile, switchNetwork, TestHost, TestSite } from "../testing/index.ts";
import { showsPicture } from "../testing/showsPicture.ts";

/**
 * The user's id becomes the part of a picture's id before the colon, so a picture that Anna adds
 * with index 5 is `1:5`.
 */
const ANNA = { id: 1, name: "Анна", canEdit: true };
const BORIS = { id: 2, name: "Борис", canEdit: true };

/** A single red pixel. */
const RED = "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAIAAACQd1PeAAAADElEQVR42mN45+ICAAOaAXeRCALfAAAAAElFTkSuQmCC";

/** The ids of pictures that users have added, oldest first. Only these ids include a user. */
const addedPictures = ({ document }: SharedFile) => [...document.assets.keys()].filter((id) => id.includes(":"));

/** The text without the marks for the user's own selection. */
const textOf = async (window: DrivenDocument) => (await window.text()).replace(/[|[\]]/g, "");

/** Whether the browser has stored the edit that adds a picture, which happens with a short delay. */
const IS_KEPT = `new Promise((resolve) => {
  const opening = indexedDB.open("zorvy-offline-4");
  opening.onsuccess = () => {
    const reading = opening.result.transaction("documents").objectStore("documents").getAll();
    reading.onsuccess = () => {
      opening.result.close();
      resolve(JSON.stringify(reading.result).includes("AssetRef"));
    };
  };
})`;

describe.skipIf(findWindowProblem())("pictures in a shared document", () => {
  let site: TestSite;
  beforeAll(async () => {
    site = await TestSite.start();
  });
  afterAll(() => site.close());

  describe.each(["legacy", "crdt"] as const)("in a text document (%s)", (editing) => {
    let file: SharedFile;
    let anna: DrivenDocument;
    let boris: DrivenDocument;
    beforeAll(async () => {
      file = await site.share(`альбом ${editing}.docx`, makeDocument(["Снимки"]), { editing });
      anna = await DrivenDocument.of(await site.open(file, ANNA));
      boris = await DrivenDocument.of(await site.open(file, BORIS));
    });
    afterAll(() => Promise.all([anna.close(), boris.close()]));
    /** Both users start with text only, and the server delays the result of checking each new picture. */
    beforeEach(async () => {
      // The site is shared by all tests, so a `judge` that one test has set would otherwise stay
      // in force for the next. Without an answer from it, a check remains open until the test
      // reports a result.
      site.server.judge = () => undefined;
      await anna.clickAt("Снимки");
      // Typing over the whole selection also removes a picture that the previous test has left in
      // the text.
      await anna.press("Mod+KeyA");
      await anna.type("Снимки");
      // Boris's window has to catch up too. Otherwise a "◻" left from the previous test could
      // satisfy the next test's wait for a new one.
      for (const window of [anna, boris]) await expect.poll(() => textOf(window)).toBe("Снимки¶");
    });

    test("are shown to both users when they are safe, and removed when they aren't", async () => {
      const path = join(tmpdir(), `flag-${crypto.randomUUID()}.png`);
      await drawPicture(anna, path);
      // Pictures of earlier tests may still be on the server although the text no longer shows
      // them, so only growth beyond this number proves an upload.
      const known = addedPictures(file).length;
      await anna.pickFiles(() => anna.choose("insert", "insertPicture", "insertPictureFromFile"), path);
      await expect.poll(() => boris.text()).toContain("◻");
      await expect.poll(() => addedPictures(file).length).toBeGreaterThan(known);
      // The newest id is last. If `known` was 1, the wait above ends with two ids, and this takes
      // the second.
      const id = addedPictures(file).at(-1)!;
      // This means something only after both waits: Boris has the place of the picture and the
      // server has its data, so nothing but the open check keeps it hidden.
      expect([await showsPicture(anna), await showsPicture(boris)]).toEqual([false, false]);
      site.server.reportCheckResult(file.document, id, "SAFE");
      await expect.poll(() => showsPicture(anna)).toBe(true);
      await expect.poll(() => showsPicture(boris)).toBe(true);
      // A result can also be reversed. The refusal drops the data that the window already holds,
      // so the picture disappears for Anna as well, who added it.
      site.server.reportCheckResult(file.document, id, "UNSAFE");
      await expect.poll(() => showsPicture(anna)).toBe(false);
      await expect.poll(() => showsPicture(boris)).toBe(false);
    });

    test("that are pasted from the web get their data in both documents", async () => {
      // Plays the server that fetches the address. It stores the data under the user and the index
      // from the request, which is the form of id that `addedPictures` looks for.
      site.server.handlers.uploadUrlAsset = ({ document, user, body }) => {
        const bytes = new Blob([fromBase64(RED)]);
        document.assets.set(`${user.id}:${body.index}`, { bytes, status: "VERIFICATION" });
        // An answer without a status leaves the result open, so the window keeps waiting until it
        // is reported below.
        return {};
      };
      const known = addedPictures(file).length;
      const html = '<img src="https://example.com/flag" width="40" height="40">';
      await writeToClipboard("text/html", html);
      await anna.press("Mod+KeyV");
      await expect.poll(() => boris.text()).toContain("◻");
      await expect.poll(() => addedPictures(file).length).toBeGreaterThan(known);
      site.server.reportCheckResult(file.document, addedPictures(file).at(-1)!, "SAFE");
      await expect.poll(() => showsPicture(boris)).toBe(true);
      // The upload sent only an index and an address, so the hash has to get into the document
      // afterwards.
      await expect.poll(async () => JSON.stringify(await boris.state())).toMatch(/"hash":"[0-9a-f]{64}"/);
      // Equal states collapse into one entry of the set, so a size of 1 means that both documents
      // agree.
      const states = () => Promise.all([anna, boris].map(async (window) => JSON.stringify(await window.state())));
      await expect.poll(async () => new Set(await states()).size).toBe(1);
    });

    // Returning here ends the registration of tests, so the following one exists only for `crdt`.
    if (editing === "legacy") return;
    test("are sent by the next tab if the tab in which they were added offline was closed", async () => {
      const path = join(tmpdir(), `flag-${crypto.randomUUID()}.png`);
      await drawPicture(anna, path);
      site.server.judge = () => "SAFE";
      const known = addedPictures(file).length;
      // `IS_KEPT` searches all stored documents for any picture. It has to be false first, or a
      // picture of an earlier test could make the later wait succeed too soon.
      await expect.poll(() => anna.evaluate(IS_KEPT)).toBe(false);
      await switchNetwork(false, anna);
      await anna.pickFiles(() => anna.choose("insert", "insertPicture", "insertPictureFromFile"), path);
      // Offline, the picture appears without a check, because its data is already in this window.
      await expect.poll(() => showsPicture(anna)).toBe(true);
      expect(addedPictures(file)).toHaveLength(known);
      // The edit is stored with a delay, so killing the window earlier could lose it.
      await anna.waitFor(IS_KEPT);
      await killWindow(anna);
      // Assigned to the shared variable, so that `afterAll` closes the new window instead of the
      // killed one.
      anna = await DrivenDocument.of(await site.open(file, ANNA));
      // Boris's caret is after the word.
      await expect.poll(() => boris.text()).toMatch(/Снимки\|?◻/);
      await expect.poll(() => showsPicture(boris)).toBe(true);
    });
  });

  test("that belong to the file are shown, and loaded as one stream in the viewer", async () => {
    const album = addPicture(makeDocument(["Снимки"]), "Снимки", fromBase64(RED));
    const file = await site.share("старый альбом.docx", album);
    const anna = await DrivenDocument.of(await site.open(file, ANNA));
    await expect.poll(() => showsPicture(anna)).toBe(true);
    await anna.close();

    const host = await TestHost.start(site);
    const hostOrigins = [`http://user1.localhost:${new URL(site.server.origin).port}`];
    const viewed = await site.share("альбом в рамке.docx", album, { profile: "viewer", hostOrigins });
    await embedPictures(viewed.document);
    // Drops the requests made so far, so that the expectation below covers only those of the
    // viewer.
    site.server.asked.length = 0;
    const frame = await FramedDocument.of(await host.open(viewed, ANNA));
    await expect.poll(() => showsPicture(frame)).toBe(true);
    expect(site.server.asked).not.toContain("downloadFileGet");
    await frame.close();
  });

  test("on a sheet are shown to both users when they are safe, and removed when they aren't", async () => {
    const file = await site.share("снимки.xlsx", await workbookFile({ sheets: { A: "<sheetData/>" } }));
    const anna = await DrivenWorkbook.of(await site.open(file, ANNA));
    const boris = await DrivenWorkbook.of(await site.open(file, BORIS));
    const path = join(tmpdir(), `flag-${crypto.randomUUID()}.png`);
    await drawPicture(anna, path);
    site.server.judge = () => undefined;
    await anna.pickFiles(() => anna.choose("insert", "InsertPicture"), path);
    // The file is new and used by this test alone, so an exact count works here.
    await expect.poll(() => addedPictures(file)).toHaveLength(1);
    // The picture's data and the edit that refers to it are sent separately, so the edit needs its
    // own wait.
    await expect.poll(() => file.document.bundles.length).toBeGreaterThan(0);
    const [id] = addedPictures(file);
    expect([await showsPicture(anna), await showsPicture(boris)]).toEqual([false, false]);
    site.server.reportCheckResult(file.document, id!, "SAFE");
    await expect.poll(() => showsPicture(boris)).toBe(true);
    await expect.poll(() => showsPicture(anna)).toBe(true);
    site.server.reportCheckResult(file.document, id!, "UNSAFE");
    await expect.poll(() => showsPicture(boris)).toBe(false);
    await expect.poll(() => showsPicture(anna)).toBe(false);
    await Promise.all([anna.close(), boris.close()]);
  });
});

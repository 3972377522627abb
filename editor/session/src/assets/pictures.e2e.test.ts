/*
 * Drives real windows against a test server to check when added pictures become visible to two
 * users of one file. The tests add a picture by file dialog, by pasting or without a network, then
 * control the server's verdict and poll both windows. They share one site, so each test that adds
 * a picture sets `judge` itself and shares a file of its own.
 */
import { tmpdir } from "node:os";
import { join } from "node:path";
import { whyNoWindows } from "@zorvy/desktop-shell/testing";
import {
  addPicture,
  DrivenDocument,
  DrivenWorkbook,
  drawPicture,
  makeDocument,
  offerToPaste,
} from "@zorvy/main/testing";
import { fromBase64 } from "@zorvy/utils";
import { workbookFile } from "@zorvy/workbook/testing";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { embedPictures } from "../testing/embedPictures.ts";
import { FramedDocument, kill, type SharedFile, switchNetwork, TestHost, TestSite } from "../testing/index.ts";
import { showsPicture } from "../testing/showsPicture.ts";

/**
 * The ids must differ, because the id of an added picture begins with that of its user, as in
 * "1:0".
 */
const ANNA = { id: 1, name: "Анна", canEdit: true };
const BORIS = { id: 2, name: "Борис", canEdit: true };

/** A red point. */
const RED = "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAIAAACQd1PeAAAADElEQVR42mN45+ICAAOaAXeRCALfAAAAAElFTkSuQmCC";

/** The id of one that a user has added. Those of the file have no user. */
const addedPicture = ({ document }: SharedFile) => [...document.assets.keys()].find((id) => id.includes(":"));

/** Whether the browser has stored the edit that adds a picture, which happens shortly after it. */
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

// Skipped when `whyNoWindows` gives a reason, since every test opens windows.
describe.skipIf(whyNoWindows())("pictures that two users see", () => {
  let site: TestSite;
  beforeAll(async () => {
    site = await TestSite.start();
  });
  afterAll(() => site.close());

  // Runs once for each way of keeping edits, with the same expectations for both.
  test.each(["legacy", "crdt"] as const)(
    "reach the other when they are safe, and nobody when they are not (%s)",
    async (editing) => {
      const file = await site.share(`альбом ${editing}.docx`, makeDocument(["Снимки"]), { editing });
      const anna = await DrivenDocument.of(await site.open(file, ANNA));
      const boris = await DrivenDocument.of(await site.open(file, BORIS));
      const path = join(tmpdir(), `flag-${crypto.randomUUID()}.png`);
      await drawPicture(anna, path);
      // No verdict comes by itself, so the picture stays unjudged until `tellVerdict` is called
      // below.
      site.server.judge = () => undefined;
      await anna.clickAt("Снимки|");
      await anna.pickFiles(() => anna.choose("insert", "insertPicture", "insertPictureFromFile"), path);
      // The square stands for the picture in the text. Waiting for it shows that the edit has
      // reached the second user, and that its absence on the screen below isn't just a delay.
      await expect.poll(() => boris.text()).toContain("◻");
      const id = addedPicture(file);
      // Neither window shows it before the verdict, not even that of the user who added it.
      expect([await showsPicture(anna), await showsPicture(boris)]).toEqual([false, false]);
      site.server.tellVerdict(file.document, id!, "SAFE");
      await expect.poll(() => showsPicture(anna)).toBe(true);
      await expect.poll(() => showsPicture(boris)).toBe(true);
      // A later verdict replaces the first, and a picture that is already displayed must disappear
      // again.
      site.server.tellVerdict(file.document, id!, "UNSAFE");
      await expect.poll(() => showsPicture(anna)).toBe(false);
      await expect.poll(() => showsPicture(boris)).toBe(false);
    },
  );

  test.each(["legacy", "crdt"] as const)("from the web are completed in both documents (%s)", async (editing) => {
    const file = await site.share(`вырезки ${editing}.docx`, makeDocument(["Снимки"]), { editing });
    const anna = await DrivenDocument.of(await site.open(file, ANNA));
    const boris = await DrivenDocument.of(await site.open(file, BORIS));
    site.server.judge = () => undefined;
    // Answers in place of a real download, so the address in the pasted HTML is never fetched
    // here. The key has the user's id and a colon, which is what `addedPicture` looks for.
    site.server.answers.uploadUrlAsset = ({ document, user, body }) => {
      const bytes = new Blob([fromBase64(RED)]);
      document.assets.set(`${user.id}:${body.index}`, { bytes, status: "VERIFICATION" });
      return {};
    };
    await anna.select("Снимки|");
    const html = '<img src="https://example.com/flag" width="40" height="40">';
    await offerToPaste("text/html", html);
    await anna.press("Mod+KeyV");
    await expect.poll(() => boris.text()).toContain("◻");
    site.server.tellVerdict(file.document, addedPicture(file)!, "SAFE");
    await expect.poll(() => showsPicture(boris)).toBe(true);
    // The hash is added to the document after the paste. The states are compared only once, so the
    // test first waits until the second user has it.
    await expect.poll(async () => JSON.stringify(await boris.state())).toMatch(/"hash":"[0-9a-f]{64}"/);
    expect(await boris.state()).toEqual(await anna.state());
  });

  test("outlive the tab in which one was added without a network", async () => {
    const file = await site.share("альбом в дороге.docx", makeDocument(["Снимки"]), { editing: "crdt" });
    const anna = await DrivenDocument.of(await site.open(file, ANNA));
    const boris = await DrivenDocument.of(await site.open(file, BORIS));
    const path = join(tmpdir(), `flag-${crypto.randomUUID()}.png`);
    await drawPicture(anna, path);
    site.server.judge = () => "SAFE";
    await anna.select("Снимки|");
    // Typing something and seeing it arrive proves that both are connected before the network is
    // switched off.
    await anna.type("!");
    await expect.poll(() => boris.text()).toContain("Снимки!");
    await switchNetwork(false, anna);
    await anna.pickFiles(() => anna.choose("insert", "insertPicture", "insertPictureFromFile"), path);
    await expect.poll(() => showsPicture(anna)).toBe(true);
    // The first user already sees the picture while the server has none, so it comes from the
    // browser itself.
    expect(addedPicture(file)).toBeUndefined();
    // Until the edit is stored, only the tab holds it, and killing the tab would lose it.
    await anna.waitFor(IS_KEPT);
    await kill(anna);
    // Nothing is done in the new tab: opening the file again must be enough to send the stored
    // edit and picture.
    await site.open(file, ANNA);
    await expect.poll(() => boris.text()).toContain("Снимки!◻");
    await expect.poll(() => showsPicture(boris)).toBe(true);
  });

  test("come with the file, and in the frame of the viewer all at once", async () => {
    const album = addPicture(makeDocument(["Снимки"]), "Снимки", fromBase64(RED));
    const file = await site.share("старый альбом.docx", album);
    const anna = await DrivenDocument.of(await site.open(file, ANNA));
    await expect.poll(() => showsPicture(anna)).toBe(true);

    const host = await TestHost.start(site);
    // The host's pages have another host name but the server's port, and an origin includes the
    // port.
    const hostOrigins = [`http://user1.localhost:${new URL(site.server.origin).port}`];
    const viewed = await site.share("альбом в рамке.docx", album, { profile: "viewer", hostOrigins });
    // Must happen before the frame is opened, so that the pictures are already in what it loads.
    await embedPictures(viewed.document);
    // Forgets the requests of the first window, which would otherwise be counted for the frame.
    site.server.asked.length = 0;
    const frame = await FramedDocument.of(await host.open(viewed, ANNA));
    await expect.poll(() => showsPicture(frame)).toBe(true);
    // The picture was displayed without being requested as a separate file.
    expect(site.server.asked).not.toContain("downloadFileGet");
  });

  test("lie over a sheet for both users", async () => {
    const file = await site.share("снимки.xlsx", await workbookFile({ sheets: { A: "<sheetData/>" } }));
    const anna = await DrivenWorkbook.of(await site.open(file, ANNA));
    const boris = await DrivenWorkbook.of(await site.open(file, BORIS));
    const path = join(tmpdir(), `flag-${crypto.randomUUID()}.png`);
    await drawPicture(anna, path);
    site.server.judge = () => undefined;
    await anna.pickFiles(() => anna.choose("insert", "InsertPicture"), path);
    // A sheet has no text in which a square could appear, so the test waits for the server
    // instead: first for the picture, then for a bundle of edits.
    await expect.poll(() => addedPicture(file)).toBeDefined();
    await expect.poll(() => file.document.bundles.length).toBeGreaterThan(0);
    const id = addedPicture(file);
    // As in a document, nobody sees the picture before the verdict, and an unsafe one takes it
    // away from both.
    expect([await showsPicture(anna), await showsPicture(boris)]).toEqual([false, false]);
    site.server.tellVerdict(file.document, id!, "SAFE");
    await expect.poll(() => showsPicture(boris)).toBe(true);
    await expect.poll(() => showsPicture(anna)).toBe(true);
    site.server.tellVerdict(file.document, id!, "UNSAFE");
    await expect.poll(() => showsPicture(boris)).toBe(false);
    await expect.poll(() => showsPicture(anna)).toBe(false);
  });
});

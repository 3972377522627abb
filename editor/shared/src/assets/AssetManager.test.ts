/*
 * Follows pictures from their source to a save, with a mocked desktop service supplying the bytes.
 * The tests drive the asset manager by id or address and then look at the records, at what
 * `captureAssets` returns for a snapshot, or at how `SaveTracker` reacts to a record's status.
 * Fake timers replace the real waits, so they have to be advanced after the wait under test has
 * begun.
 */
import type { EncodedPackage } from "@zorvy/core-contracts";
import { DirtyState } from "@zorvy/desktop-ipc";
import { AssetRecord } from "@zorvy/graphics";
import { service, when } from "@zorvy/signals";
import { err, ok, pictureType, withResolvers } from "@zorvy/utils";
import { expect, onTestFinished, test, vi } from "vitest";
import { desktopService } from "../desktop/DesktopService.ts";
import { SaveTracker } from "../desktop/SaveTracker.ts";
import { AssetManager } from "./AssetManager.ts";
import { captureAssets } from "./captureAssets.ts";

/**
 * The type is detected from the first bytes, so the contents needn't be a complete picture.
 */
const gif = Buffer.from("GIF89a and the rest");
/**
 * The declaration and the comment make sure that detection looks past them for the svg element.
 */
const svg = Buffer.from('<?xml version="1.0"?>\n<!-- drawn by hand -->\n<svg xmlns="http://www.w3.org/2000/svg"/>');

test("a picture of the file is loaded once with its type detected, and given up after repeated failures", async () => {
  const getAsset = vi.fn(async ({ index }: { index: number }) => (index === 0 ? svg : undefined));
  service.mock(desktopService, { getAsset });
  const assets = new AssetManager();
  // The first call sets the status to "DOWNLOADING" before it first awaits, so the second one
  // finds the record busy and merely waits for it.
  await Promise.all([assets.ensureDownload("0"), assets.ensureDownload("0")]);
  expect(assets.getAsset("0")!.source!.type).toBe("image/svg+xml");
  expect(getAsset).toHaveBeenCalledTimes(1);

  // Asset 1 yields no bytes, which counts as a failure. Three of the five calls ask for it;
  // together with the one request for asset 0 that makes 4.
  for (let attempt = 0; attempt < 5; attempt++) await assets.ensureDownload("1");
  expect([assets.getAsset("1")!.status, getAsset.mock.calls.length]).toEqual(["ERROR_DOWNLOAD", 4]);
  getAsset.mockResolvedValue(gif);
  // Resets the count of attempts; `ensureDownload` alone would no longer ask.
  await assets.retryDownload("1");
  expect(assets.getAsset("1")!.isTrusted).toBe(true);
});

test("identical pictures are stored once", async () => {
  const assets = new AssetManager();
  const ids: string[] = [];
  // The third upload has the hash of the first, so it gets that record back and no new index is
  // used up.
  for (const bytes of [gif, svg, gif]) ids.push((await assets.upload(new Blob([bytes]))).id);
  expect(ids).toEqual(["1:1", "1:2", "1:1"]);
});

/**
 * With "latin1" each escape becomes one byte. UTF-8 would turn \xff into two, and the JPEG
 * signature would be lost.
 */
const jpeg = Buffer.from("\xff\xd8\xff and the rest", "latin1");
const stubs = (...records: AssetRecord[]): EncodedPackage =>
  Object.fromEntries(records.map(({ id, reference }) => [`media/${id}`, { t_: "asset", ...reference }]));

test("a picture from the web that is late or invalid is saved as a grey one, and replaced by a later save", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // Used up in the order of the uploads below. Requests after the fourth, which are the retries,
  // get the JPEG.
  const answers = [ok(gif), new Promise(() => {}), err("The server answered 503"), ok(svg)];
  service.mock(desktopService, {
    api: { FetchPastedImage: { ask: async () => answers.shift() ?? ok(jpeg) } } as never,
  });
  const assets = new AssetManager();
  const records = ["quick", "silent", "failing", "drawn"].map((name) =>
    assets.uploadByURLSync(`https://example.com/${name}`),
  );
  const [quick, silent, failing, drawn] = records;
  // The last record stands for a picture of the opened file. Its reference has no user id, so the
  // capture skips it and four results remain.
  const snapshot = stubs(...records, new AssetRecord("1"));
  const capture = async (...arrived: AssetRecord[]) => {
    // Downloads finish asynchronously, so the capture starts only once the expected pictures are
    // there.
    await when(() => arrived.every(({ isTrusted }) => isTrusted));
    const capturing = captureAssets(snapshot, assets);
    // The silent picture stays busy, so the capture goes on only when its own limit of 1000 ms has
    // passed.
    await vi.advanceTimersByTimeAsync(1000);
    const { assets: captured, missing } = await capturing;
    return [captured.map(({ bytes }) => pictureType(bytes)), missing];
  };
  // The SVG doesn't become an insertable picture here, so it is missing like the failed one. This
  // capture also starts the retries that the next one relies on.
  expect(await capture(quick!)).toEqual([
    ["image/gif", "image/png", "image/png", "image/png"],
    [silent, failing, drawn],
  ]);
  // The two failed pictures were fetched again as JPEG. The silent one is still uploading, so it
  // isn't requested twice.
  expect(await capture(failing!, drawn!)).toEqual([["image/gif", "image/png", "image/jpeg", "image/jpeg"], [silent]]);
});

test.each([
  ["has arrived that its file lacks", (asset: AssetRecord) => asset.receive(new Blob([gif]), "hash", "SAFE")],
  ["was removed that its file has a placeholder for", (asset: AssetRecord) => (asset.status = "DELETED")],
])("the document has unsaved changes again once a picture %s", async (_, settle) => {
  const api = { FileStateChanged: { ask: vi.fn(async () => ok(1)) } };
  const tracker = new SaveTracker({ changedAt: 1, currentPoint: "point" }, api as never);
  onTestFinished(() => tracker.destroy());
  tracker.runInit();
  const asset = new AssetRecord("1:1");
  asset.status = "UPLOADING";
  tracker.markSaved("point", [asset]);
  // The saved point is the current one, so the document is clean even though the file lacks a
  // picture.
  expect([tracker.isDirty, tracker.awaitsPicture]).toEqual([false, true]);
  settle(asset);
  await Promise.resolve();
  expect([tracker.isDirty, tracker.awaitsPicture]).toEqual([true, false]);
  // A single call in total means that the save with the pending picture reported nothing.
  expect(api.FileStateChanged.ask).toHaveBeenCalledExactlyOnceWith(DirtyState.DIRTY);
  tracker.markSaved("point", []);
  expect(tracker.isDirty).toBe(false);
});

test("waiting for a picture that never arrives ends with an error", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const answer = withResolvers<unknown>();
  service.mock(desktopService, { api: { FetchPastedImage: { ask: () => answer.promise } } as never });
  const assets = new AssetManager();
  const { id } = assets.uploadByURLSync("https://example.com/picture");
  const heard: string[] = [];
  assets.subscribeAsset(id, ({ status }) => heard.push(status));

  const abort = new AbortController();
  // Both waits share one picture, which shows that aborting the first doesn't end the second.
  const [aborted, late] = [assets.waitForTrusted(id, abort.signal), assets.waitForTrusted(id)];
  abort.abort(new Error("No longer wanted"));
  await expect(aborted).rejects.toThrow("No longer wanted");
  // Passes the limit of 45 seconds at once.
  vi.runAllTimers();
  await expect(late).rejects.toThrow("timed out");

  expect(await assets.isUploadedBlob(new Blob([gif]))).toBe(false);
  // Giving up waiting doesn't cancel the download, so a late answer still completes the record.
  answer.resolve(ok(gif));
  await assets.waitForTrusted(id);
  // "UPLOADING" was set before the subscription, so only "SAFE" is heard.
  expect([heard, await assets.isUploadedBlob(new Blob([gif]))]).toEqual([["SAFE"], true]);
});

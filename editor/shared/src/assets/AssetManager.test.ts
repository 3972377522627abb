import { service } from "@zorvy/signals";
import { err, ok, pictureType, withResolvers } from "@zorvy/utils";
import { expect, onTestFinished, test, vi } from "vitest";
import { desktopService } from "../desktop/DesktopService.ts";
import { AssetManager } from "./AssetManager.ts";
import { captureAssets } from "./captureAssets.ts";

const gif = Buffer.from("GIF89a and the rest");
const svg = Buffer.from('<?xml version="1.0"?>\n<!-- drawn by hand -->\n<svg xmlns="http://www.w3.org/2000/svg"/>');

test("a picture of the file is fetched once and keeps its type; one that doesn't come is given up", async () => {
  const getAsset = vi.fn(async ({ index }: { index: number }) => (index === 0 ? svg : undefined));
  service.mock(desktopService, { getAsset });
  const assets = new AssetManager();
  await Promise.all([assets.ensureDownload("0"), assets.ensureDownload("0")]);
  expect(assets.getAsset("0")!.source!.type).toBe("image/svg+xml");
  expect(getAsset).toHaveBeenCalledTimes(1);

  for (let attempt = 0; attempt < 5; attempt++) await assets.ensureDownload("1");
  expect([assets.getAsset("1")!.status, getAsset.mock.calls.length]).toEqual(["ERROR_DOWNLOAD", 4]);
  getAsset.mockResolvedValue(gif);
  await assets.retryDownload("1");
  expect(assets.getAsset("1")!.isTrusted).toBe(true);
});

test("the same bytes are kept once", async () => {
  const assets = new AssetManager();
  const ids: string[] = [];
  for (const bytes of [gif, svg, gif]) ids.push((await assets.upload(new Blob([bytes]))).id);
  expect(ids).toEqual(["1:1", "1:2", "1:1"]);
});

test.each([
  ["a picture", ok(gif), "SAFE", "image/gif"],
  ["nothing", err("The server answered 404"), "ERROR_UPLOAD", "image/png"],
])("an address that leads to %s doesn't keep the document from being saved", async (_, answer, status, type) => {
  service.mock(desktopService, { api: { FetchImage: { ask: async () => answer } } as never });
  const assets = new AssetManager();
  const record = assets.uploadByURLSync("https://example.com/picture");
  const captured = await captureAssets(
    { "media/new": { t_: "asset", ...record.reference }, "media/old": { t_: "asset", index: 1 } },
    assets,
  );
  expect(captured.map(({ reference, bytes }) => [reference, pictureType(bytes)])).toEqual([[record.reference, type]]);
  expect(record.status).toBe(status);
});

test("nobody waits for ever for a picture that doesn't come", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const answer = withResolvers<unknown>();
  service.mock(desktopService, { api: { FetchImage: { ask: () => answer.promise } } as never });
  const assets = new AssetManager();
  const { id } = assets.uploadByURLSync("https://example.com/picture");
  const heard: string[] = [];
  assets.subscribeAsset(id, ({ status }) => heard.push(status));

  const abort = new AbortController();
  const [aborted, late] = [assets.waitForTrusted(id, abort.signal), assets.waitForTrusted(id)];
  abort.abort(new Error("No longer wanted"));
  await expect(aborted).rejects.toThrow("No longer wanted");
  vi.runAllTimers();
  await expect(late).rejects.toThrow("timed out");

  expect(await assets.isUploadedBlob(new Blob([gif]))).toBe(false);
  answer.resolve(ok(gif));
  await assets.waitForTrusted(id);
  expect([heard, await assets.isUploadedBlob(new Blob([gif]))]).toEqual([["SAFE"], true]);
});

/*
 * Checks `RequesterDesktop` against a mocked desktop service: where a picture is looked up
 * depending on the user id in the reference, and what happens to requests that need a server.
 * Services and spies are restored after each test, so neither test sees the other's mocks.
 */
import { desktopService } from "@zorvy/editor-shared";
import { logger, service } from "@zorvy/signals";
import { afterEach, expect, it, vi } from "vitest";
import { RequesterDesktop } from "./RequesterDesktop.ts";

afterEach(() => {
  service.destroy();
  vi.restoreAllMocks();
});

it("pictures of the user are kept in the web page, and those of the file are requested from the application", async () => {
  const getAsset = vi.fn(async () => new Uint8Array([1, 2]));
  service.mock(desktopService, { getAsset });
  const requester = new RequesterDesktop();
  const told: unknown[] = [];
  requester.onAssetStatus((asset) => told.push(asset));
  const picture = new Blob(["a"]);
  const asset = await requester.uploadAsset(3, picture);
  // The status event is fired from a timer, so nothing has been told yet when the upload returns.
  expect([asset.status, told]).toEqual(["SAFE", []]);
  await expect.poll(() => told).toEqual([asset]);
  // Only user 1 with a stored index finds the picture; another user, an unknown index or no index
  // gives `null`.
  const [own, foreign, missing, unnamed] = await Promise.all(
    [{ userId: 1, index: 3 }, { userId: 2, index: 3 }, { userId: 1, index: 4 }, {}].map((reference) =>
      requester.downloadAsset(reference),
    ),
  );
  expect([own, foreign, missing, unnamed]).toEqual([picture, null, null, null]);
  expect((await requester.downloadAsset({ index: 3 }))!.size).toBe(2);
  // The four lookups above never reached the application; only the reference without a user id
  // did.
  expect(getAsset).toHaveBeenCalledExactlyOnceWith({ index: 3 });
});

it("requests that only a server can handle get a neutral response, and are logged", async () => {
  const warn = vi.spyOn(logger, "warn").mockReturnValue();
  const requester = new RequesterDesktop();
  expect([await requester.bundles(), requester.getDownloadUrl()]).toEqual([[], ""]);
  await expect(requester.snapshotDownloadStream()).rejects.toThrow("Snapshot stream download is not supported");
  // A request that rejects is logged as well, before it throws.
  expect(warn.mock.calls.map(([message]) => message)).toEqual(
    ["bundles", "getDownloadUrl", "snapshotDownloadStream"].map(
      (name) => `RequesterDesktop.${name} is not supported on desktop`,
    ),
  );
});

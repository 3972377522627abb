/*
 * Takes one asset record through its statuses and checks the reason given for a missing picture,
 * then that a watcher reports a change of that reason. The mocked manager returns this record for
 * any id.
 */
import { AssetRecord, assetManager } from "@zorvy/graphics";
import { runInAction, service } from "@zorvy/signals";
import { afterEach, expect, test, vi } from "vitest";
import { getPictureAbsence, watchPictureSource } from "./pictureOfAnchor.ts";

afterEach(() => service.destroy());

test("a picture is loading until it fails or is found to be unsafe, and `watchPictureSource` reports the change", () => {
  const record = new AssetRecord("0");
  service.mock(assetManager, { getAsset: () => record });
  const content = { t_: "asset", index: 0 } as Parameters<typeof getPictureAbsence>[0];
  const become = (status: AssetRecord["status"]) => runInAction(() => (record.status = status));
  const found = (["DOWNLOADING", "UPLOADING", "VERIFICATION", "ERROR_DOWNLOAD", "UNSAFE", "UNTRUSTED"] as const).map(
    (status) => {
      become(status);
      return getPictureAbsence(content);
    },
  );
  expect(found).toEqual(["loading", "loading", "loading", "broken", "unsafe", "loading"]);

  // The last status was UNTRUSTED, so watching starts from "loading". VERIFICATION gives the same
  // reason and stays silent, but UNSAFE doesn't.
  const listener = vi.fn();
  watchPictureSource(content, undefined, listener);
  become("VERIFICATION");
  expect(listener).not.toHaveBeenCalled();
  become("UNSAFE");
  expect(listener).toHaveBeenCalledTimes(1);
});

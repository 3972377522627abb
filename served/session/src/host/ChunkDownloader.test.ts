/*
 * Checks in which order `ChunkDownloader` starts, yields and aborts downloads, with five files and
 * a window of 2. The downloads are promises that a test settles by hand through `running`, so no
 * network decides the order. A key in `running` means that the download has started, and its
 * `signal` shows whether it was given up.
 */
import { type Resolvers, withResolvers } from "@zorvy/utils";
import { expect, test } from "vitest";
import { ChunkDownloader } from "./ChunkDownloader.ts";

const NAMES = ["1", "2", "3", "4", "5"];

function startDownloads() {
  const running = new Map<string, Resolvers<string | null> & { signal: AbortSignal }>();
  const contents = new ChunkDownloader({ windowSize: 2 }).download(NAMES, (name, signal) => {
    running.set(name, { ...withResolvers<string | null>(), signal });
    return running.get(name)!.promise;
  });
  // Waits for a timer, which fires after the pending promise callbacks. By then the downloader has
  // started the next file, so its name is in `running`.
  const finish = async (name: string) => {
    running.get(name)!.resolve(name);
    await new Promise((resolve) => setTimeout(resolve));
  };
  return { contents, running, finish };
}

test("files are yielded in the requested order even if later ones are downloaded first", async () => {
  const { contents, running, finish } = startDownloads();
  const first = contents.next();
  expect([...running.keys()]).toEqual(["1"]);
  await finish("1");
  expect([(await first).value, ...running.keys()]).toEqual(["1", "1", "2", "3"]);
  await finish("3");
  const second = contents.next();
  // File 3 is already done and let 4 start, which in turn lets 5 start. File 2 comes last, so the
  // others must be held back until then.
  for (const name of ["4", "5", "2"]) await finish(name);
  const others = [(await second).value];
  for await (const content of contents) others.push(content);
  expect(others).toEqual(["2", "3", "4", "5"]);
});

test("a failed download rejects at its position in the order and aborts the downloads after it", async () => {
  const { contents, running, finish } = startDownloads();
  const first = contents.next();
  await finish("1");
  await first;
  await finish("2");
  running.get("3")!.reject(new Error("lost"));
  expect((await contents.next()).value).toBe("2");
  await expect(contents.next()).rejects.toThrow("lost");
  // File 4 began when 2 was done. The failure of 3 aborts it, and 5 never starts.
  expect([running.get("4")!.signal.aborted, running.has("5")]).toEqual([true, false]);
});

test("a missing file yields null and ends the download", async () => {
  const { contents, running, finish } = startDownloads();
  const first = contents.next();
  await finish("1");
  await first;
  running.get("2")!.resolve(null);
  expect([(await contents.next()).value, (await contents.next()).done]).toEqual([null, true]);
  expect([running.get("3")!.signal.aborted, running.has("4")]).toEqual([true, false]);
  expect(() => new ChunkDownloader({ windowSize: 0 })).toThrow("must be a positive integer, got 0");
});

/*
 * Exercises the cache on real files in a new temporary folder for each test: which files are
 * evicted, how pins protect them, which interrupted downloads survive a restart, and what happens
 * to damaged or replaced files. Several tests change files behind the store's back, and a second
 * store on the same folder stands for the restart.
 */
import {
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import { basename, join } from "node:path";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { beforeEach, expect, test } from "vitest";
import type { CacheEntry } from "../CacheEntry.ts";
import { ArtifactStore } from "./ArtifactStore.ts";
import { digestFile } from "./digestFile.ts";
import type { ResumeMetadata } from "./ResumeMetadata.ts";

/**
 * The store adds the two omitted fields itself; `localSize` is the number of bytes confirmed.
 */
const download: Omit<ResumeMetadata, "schemaVersion" | "localSize"> = {
  role: "target",
  url: "https://updates.example.org/editor.deb",
  kind: "deb",
  fileName: "editor.deb",
  size: 100,
  sha256: "a".repeat(64),
  etag: '"1"',
};

let userDataPath: string;
const folder = (name: string) => join(userDataPath, "updater/cache", name);
beforeEach(() => void (userDataPath = temporaryFolder()));

/**
 * Takes the way of a finished download: write, close, digest, promote. `usedAt` becomes the file's
 * timestamps, in seconds, which decide the eviction order.
 */
async function addArtifact(store: ArtifactStore, text: string, usedAt: number): Promise<CacheEntry<"artifact">> {
  const file = await store.createIncoming();
  await file.write(Buffer.from(text));
  await file.close();
  const entry = await digestFile(file.path, "artifact");
  await store.promoteArtifact(file, entry);
  utimesSync(store.pathOf(entry), usedAt, usedAt);
  return entry;
}

test("evicts the least recently used files, and keeps those that the state refers to", async () => {
  let availableBytes = 0;
  const store = new ArtifactStore({ userDataPath, measureSpace: async () => availableBytes });
  const pinned = await addArtifact(store, "pinned", 1);
  const old = await addArtifact(store, "old", 2);
  const recent = await addArtifact(store, "recent", 4);
  const partial = await store.createIncoming(download);
  await partial.write(Buffer.from("part"));
  await partial.release();
  // Places the partial download between "old" (2) and "recent" (4).
  for (const name of readdirSync(folder("incoming"))) utimesSync(join(folder("incoming"), name), 3, 3);
  await store.syncStatePins([pinned]);
  const exists = async () => Promise.all([pinned, old, recent].map((entry) => store.revalidateCompleted(entry)));

  expect(await store.reclaimForDownload(0, [])).toMatchObject({ reclaimedBytes: 0 });
  const [kept] = await store.listResumableIncoming();
  // "old" and "recent" have 3 + 6 = 9 bytes, exactly the amount needed. The partial is older than
  // "recent" but is spared because it's passed in the list, and "pinned" because of its pin.
  expect(await store.reclaimForDownload(9, [kept!])).toMatchObject({ evictedArtifacts: 2, evictedPartials: 0 });
  expect(await exists()).toEqual([true, false, false]);
  expect(await store.reclaimForDownload(1, [])).toMatchObject({ evictedArtifacts: 0, evictedPartials: 1 });
  expect(readdirSync(folder("incoming"))).toEqual([]);

  availableBytes = 1000;
  expect(await store.availableBytes()).toBe(1000);
  await store.syncStatePins([]);
  // With a quota of 0, the file that has lost its pin goes although no bytes are requested and
  // 1000 are available.
  const small = new ArtifactStore({ userDataPath, quotaBytes: 0, measureSpace: async () => availableBytes });
  expect(await small.reclaimForDownload(0, [])).toMatchObject({ evictedArtifacts: 1 });
});

test("keeps the files of an operation until they are unpinned", async () => {
  const store = new ArtifactStore({ userDataPath, quotaBytes: 0, measureSpace: async () => 0 });
  const one = await addArtifact(store, "one", 1);
  const two = await addArtifact(store, "two", 2);
  await store.syncStatePins([one]);
  // Passed in the order two, one; the index must hold the references sorted by key and the
  // operations by identifier. The state's pins appear there as "state-roots", a name that
  // `pinOperation` rejects below.
  await store.pinOperation("b", [two, one]);
  await store.pinOperation("a", [one]);
  const { operationPins } = JSON.parse(readFileSync(folder("index.json"), "utf8"));
  expect(operationPins.map(({ operationId }: { operationId: string }) => operationId)).toEqual([
    "a",
    "b",
    "state-roots",
  ]);
  const keys = operationPins[1].references.map(({ cacheKey }: { cacheKey: string }) => cacheKey);
  expect(keys).toEqual([one.cacheKey, two.cacheKey].sort());

  await store.syncStatePins([]);
  await store.unpinOperation("a");
  // Operation "b" still pins both files, so removing the other pins frees nothing even with a
  // quota of 0.
  expect(await store.reclaimForDownload(0, [])).toMatchObject({ evictedArtifacts: 0 });
  await store.unpinOperation("b");
  expect(await store.reclaimForDownload(0, [])).toMatchObject({ evictedArtifacts: 2 });
  await expect(store.pinOperation("state-roots", [one])).rejects.toThrow("identifier is invalid");
  await expect(store.pinOperation("a", [one, one])).rejects.toThrow("duplicate references");
  await expect(store.pinOperation("a", [])).rejects.toThrow("invalid references");
});

test("rejects a download that has changed since it was verified", async () => {
  const store = new ArtifactStore({ userDataPath });
  const file = await store.createIncoming();
  await file.write(Buffer.from("installer"));
  await file.close();
  const entry = await digestFile(file.path, "artifact");
  // Has the same length, so only the digest can reveal the change.
  writeFileSync(file.path, "INSTALLER");
  await expect(store.promoteArtifact(file, entry)).rejects.toThrow("SHA-256 changed before promotion");
  expect(await store.revalidateCompleted(entry)).toBe(false);
});

test("after a restart, keeps only resumable downloads, truncated to their confirmed size", async () => {
  const first = new ArtifactStore({ userDataPath });
  const file = await first.createIncoming(download);
  await file.write(Buffer.from("confirmed"));
  await file.release();
  // Only the 9 bytes written before `release` are confirmed; the rest must be cut off.
  writeFileSync(file.path, "confirmed and more");
  const id = basename(file.path, ".part");
  // A part without metadata, metadata without a part, and a temporary file: none can be resumed.
  // In contrast, "mine.txt" has no name of this kind and must stay.
  const strays = ["a.part", "b.resume.json", ".resume.c.tmp"];
  for (const name of strays) writeFileSync(join(folder("incoming"), name), "{}");
  writeFileSync(join(folder("incoming"), "mine.txt"), "");

  const store = new ArtifactStore({ userDataPath });
  const [partial] = await store.listResumableIncoming();
  expect(partial).toEqual({ id, metadata: { schemaVersion: 1, ...download, localSize: 9 } });
  expect(readdirSync(folder("incoming")).sort()).toEqual([`${id}.part`, `${id}.resume.json`, "mine.txt"].sort());
  const resumed = await store.openResumableIncoming(partial!);
  expect(resumed?.size).toBe(9);
  // An open download isn't offered a second time.
  expect(await store.listResumableIncoming()).toEqual([]);
  await resumed?.release();
  // 5 bytes are fewer than the 9 confirmed, so the download can't be resumed and both its files
  // are removed.
  writeFileSync(file.path, "short");
  expect(await store.openResumableIncoming(partial!)).toBeUndefined();
  expect(readdirSync(folder("incoming"))).toEqual(["mine.txt"]);
});

test("damaged files don't affect the others", async () => {
  const store = new ArtifactStore({ userDataPath });
  const manifest = await store.storeCompleted("releaseManifest", Buffer.from("{}"));
  expect(await store.readCompleted(manifest, 2)).toEqual(Buffer.from("{}"));
  // The limit is in bytes: "{}" has 2, so a limit of 1 gives null.
  expect(await store.readCompleted(manifest, 1)).toBeNull();
  writeFileSync(store.pathOf(manifest), "[]");
  expect(await store.readCompleted(manifest, 2)).toBeNull();
  // An empty index isn't valid JSON, but must not stop the next change of pins.
  writeFileSync(folder("index.json"), "");
  await store.syncStatePins([]);
  expect(() => store.pathOf({ kind: "artifact", cacheKey: "../index.json" })).toThrow();

  rmSync(folder("artifacts"), { recursive: true });
  mkdirSync(join(userDataPath, "elsewhere"));
  symlinkSync(join(userDataPath, "elsewhere"), folder("artifacts"));
  await expect(store.readCompleted(manifest, 2)).rejects.toMatchObject({ additional: { name: "artifacts" } });
  rmSync(folder("artifacts"));
  // A link can't be created over an existing file, so it's made elsewhere and renamed over the
  // index.
  symlinkSync(folder("index.json"), join(userDataPath, "link"));
  renameSync(join(userDataPath, "link"), folder("index.json"));
  await expect(store.syncStatePins([])).rejects.toThrow("not an owned file");
});

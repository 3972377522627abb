/*
 * Runs the download classes against a `TestFeed`, whose `faults` shape the responses and whose
 * `requests` and `sentBytes` show what was asked for and sent. Before each test, a new feed and a
 * new folder are set up. `publish` puts a release on the feed and reads its artifact through the
 * manifests. `start` builds new objects over the current folder, so that calling it again acts as
 * a restart in which only the files on disk survive.
 */
import { randomBytes } from "node:crypto";
import { cpSync, readdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { unwrap, VError } from "@zorvy/utils";
import { generate } from "selfsigned";
import { beforeEach, expect, onTestFinished, test } from "vitest";
import { ArtifactStore } from "../cache/ArtifactStore.ts";
import { parseChannelManifest } from "../manifests/ChannelManifest.ts";
import { channelManifestUrl } from "../manifests/feedUrls.ts";
import { type ArtifactDescriptor, verifyReleaseManifest } from "../manifests/ReleaseManifest.ts";
import { sha256 } from "../manifests/SignedEnvelope.ts";
import { type FeedFault, TestFeed } from "../testing/TestFeed.ts";
import { ArtifactDownloads } from "./ArtifactDownloads.ts";
import { MetadataRepository } from "./MetadataRepository.ts";
import { toTransferUpdateError } from "./transferFailures.ts";

const MB = 1024 * 1024;
/**
 * Random content makes a part that is joined at the wrong offset change the hash; with uniform
 * bytes, it would go unnoticed.
 */
const bytes = randomBytes(3 * MB);
const target = { platform: "debian", arch: "x64" } as const;

let feed: TestFeed;
/**
 * Read at each call of `start` and `incoming`, so a test that assigns another folder switches the
 * application to it.
 */
let userDataPath: string;

beforeEach(async () => {
  feed = await TestFeed.start();
  // The callback reads `feed` when the test ends, so it stops the current feed. A test that
  // replaces the feed must stop the first one itself.
  onTestFinished(() => feed.stop());
  userDataPath = temporaryFolder();
});

/** Creates the updater of a freshly started application. */
function start(measureSpace?: () => Promise<number>) {
  const store = new ArtifactStore({ userDataPath, measureSpace });
  const network = { fetch, allowedUpdateOrigins: feed.source.allowedUpdateOrigins };
  const waits: number[] = [];
  // Notes the time and returns at once, so retries don't slow the tests down and the intended
  // waits can be checked.
  const wait = async (milliseconds: number) => void waits.push(milliseconds);
  return {
    store,
    waits,
    metadata: new MetadataRepository(store, network),
    artifacts: new ArtifactDownloads(store, network, wait),
  };
}

/**
 * Publishes version 1.1.0 and finds it as version 1.0.0 would: the channel manifest names the
 * release, and the release manifest, verified against it, describes the artifact. These requests
 * are also in `feed.requests`.
 */
async function publish(installer = bytes): Promise<ArtifactDescriptor> {
  await feed.publish("1.1.0", installer);
  const { metadata } = start();
  const context = { updater: feed.updaterOf("1.0.0"), channel: "stable", target } as const;
  const channel = unwrap(await metadata.fetchChannel(channelManifestUrl(context.updater, "stable", target)));
  const { release } = unwrap(parseChannelManifest(channel.bytes, context));
  const manifest = unwrap(await metadata.fetchRelease(release));
  return unwrap(verifyReleaseManifest(manifest.bytes, unwrap(parseChannelManifest(channel.bytes, context)), context))
    .artifact;
}

const incoming = () => readdirSync(join(userDataPath, "updater/cache/incoming"));
/**
 * The range of each installer request in order, where `undefined` means that the whole file was
 * requested. Manifest requests are left out.
 */
const ranges = () => feed.requests.flatMap(({ path, range }) => (path.endsWith(".deb") ? [range] : []));

test("a release is downloaded and verified only once", async () => {
  const artifact = await publish();
  const { artifacts, store } = start();
  const progress: number[] = [];
  const entry = unwrap(
    await artifacts.downloadTarget(artifact, ({ transferredBytes }) => progress.push(transferredBytes)),
  );
  expect(entry).toMatchObject({ kind: "artifact", size: bytes.length, sha256: artifact.sha256 });
  expect(readFileSync(store.pathOf(entry)).equals(bytes)).toBe(true);
  // Progress must come in coarse steps, not with every chunk: at most four calls for 3 MB, the
  // last with the full size.
  expect(progress.length).toBeLessThanOrEqual(4);
  expect(progress.at(-1)).toBe(bytes.length);
  expect(incoming()).toEqual([]);

  // A restarted application finds the file in the cache, even when it asks for it as a rollback,
  // so the count of sent bytes stays at one download.
  expect(unwrap(await start().artifacts.downloadRollback(artifact, () => {}))).toEqual(entry);
  expect(feed.sentBytes(".deb")).toBe(bytes.length);

  // Once the cached bytes are damaged, `revalidate` must notice it, and the next download must put
  // the right bytes back under the same entry.
  writeFileSync(store.pathOf(entry), "damaged");
  expect(await artifacts.revalidate(entry)).toMatchObject({ error: { context: { cacheOperation: "verifyBytes" } } });
  unwrap(await artifacts.downloadTarget(artifact, () => {}));
  expect((await artifacts.revalidate(entry)).ok).toBe(true);
});

test("a download that the server interrupts is resumed", async () => {
  const artifact = await publish();
  // The file has 3,145,728 bytes. Two responses of 1,400,000 bytes leave at least 345,728 for a
  // third, hence one full request, two with a range, and two waits between them.
  const cutAfter = 1_400_000;
  feed.faults.set(".deb", { cutAfter });
  const { artifacts, waits } = start();
  unwrap(await artifacts.downloadTarget(artifact, () => {}));
  expect(ranges()).toEqual([undefined, expect.any(String), expect.any(String)]);
  // The data that has arrived before the connection breaks may not all be readable.
  expect(feed.sentBytes(".deb")).toBeLessThan(1.1 * bytes.length);
  expect(waits).toHaveLength(2);
});

test("a download is resumed after a quit and after a crash, but not if the file has changed", async () => {
  const installer = randomBytes(20 * MB);
  const artifact = await publish(installer);
  // The server stalls after 17 of the 20 MB, which keeps the download unfinished while its files
  // are examined.
  feed.faults.set(".deb", { holdAfter: 17 * MB });
  const quit = new AbortController();
  const download = start().artifacts.downloadTarget(artifact, () => {}, quit.signal);
  const sizes = () => incoming().map((name) => statSync(join(userDataPath, "updater/cache/incoming", name)).size);
  // All 17 MB must be on disk before the folder is copied and the download aborted, as the ranges
  // expected below depend on it.
  await expect.poll(sizes).toContain(17 * MB);
  // The state after a crash: bytes since the last checkpoint don't count.
  const killed = temporaryFolder();
  // Copied before the abort, because a quit records the exact position and a crash can't. The copy
  // therefore knows the last checkpoint only.
  cpSync(userDataPath, killed, { recursive: true });
  quit.abort();
  expect(await download).toMatchObject({
    error: { code: "TARGET_DOWNLOAD_FAILED", context: { failureKind: "cancelled" } },
  });

  // Restarts the application on a folder, finishes the download and returns the ranges that it
  // took. Emptying `requests` first keeps those of earlier starts out of the result.
  const resumeFrom = async (from: string) => {
    userDataPath = from;
    feed.requests.length = 0;
    const { artifacts } = start();
    // The capacity check runs while the partial file exists and must leave it in place, or the
    // download would begin again at the first byte.
    unwrap(await artifacts.ensureDownloadCapacity(artifact, artifact, true));
    unwrap(await artifacts.downloadTarget(artifact, () => {}));
    expect(incoming()).toEqual([]);
    return ranges();
  };
  const changed = temporaryFolder();
  // Needs its own copy of the crashed state, since resuming in `killed` completes the download
  // there.
  cpSync(killed, changed, { recursive: true });
  feed.faults.clear();
  expect(await resumeFrom(userDataPath)).toEqual([`bytes=${17 * MB}-`]);
  const [range] = await resumeFrom(killed);
  // Takes the offset out of a range such as `bytes=9437185-`; `Number` converts the array with the
  // single match through its string.
  const confirmed = Number(/\d+/.exec(range!));
  // At most 8 MB may be lost in a crash, so the download has to resume after byte 9 MB of the 17
  // MB received.
  const mostUnconfirmed = 8 * MB;
  expect(confirmed).toBeGreaterThan(17 * MB - mostUnconfirmed);
  expect(feed.sentBytes(".deb")).toBe(installer.length - confirmed);
  // The file on the server now counts as another one. The same range is tried first, then the
  // whole file is requested, so old and new bytes are never mixed.
  feed.generation++;
  expect(await resumeFrom(changed)).toEqual([range, undefined]);
});

// The last value is the number of installer requests: a 404 and a forbidden redirect end the
// download at once, a 503 is tried four times.
test.each<[string, FeedFault, string, object, number]>([
  ["is away for good", 404, "TARGET_DOWNLOAD_FAILED", { failureKind: "httpStatus", httpStatus: 404 }, 1],
  ["is busy all the time", 503, "TARGET_DOWNLOAD_FAILED", { failureKind: "httpStatus", httpStatus: 503 }, 4],
  [
    "has moved to where it may not be",
    "https://127.0.0.1:1/editor.deb",
    "TARGET_DOWNLOAD_FAILED",
    { failureKind: "redirectPolicy", redirectReason: "origin" },
    1,
  ],
])("an installer that %s is reported as a failure", async (_, fault, code, context, attempts) => {
  const artifact = await publish();
  feed.faults.set(".deb", fault);
  const { artifacts, waits } = start();
  const failed = await artifacts.downloadTarget(artifact, () => {});
  // A 404 isn't repeated within the download, yet its error is `retryable`: a later download may
  // succeed. A forbidden redirect is `terminal`.
  const retryability = "redirectReason" in context ? "terminal" : "retryable";
  expect(failed).toMatchObject({ ok: false, error: { code, context, retryability } });
  expect([ranges().length, waits.length]).toEqual([attempts, attempts - 1]);
  // Upper limits that double with each retry. The actual wait lies between half the limit and the
  // limit itself, so the second one is at least 500 ms and less than 1000 ms.
  const longest = [500, 1000, 2000];
  waits.forEach((waited, index) => {
    expect(waited).toBeGreaterThanOrEqual(longest[index]! / 2);
    expect(waited).toBeLessThan(longest[index]!);
  });
});

test("a full disk is reported before and during the download", async () => {
  const artifact = await publish();
  // One byte less than the target and the rollback need together. The same space is enough when
  // the last argument is `true`.
  const { artifacts } = start(async () => 2 * artifact.size - 1);
  expect(await artifacts.ensureDownloadCapacity(artifact, artifact, false)).toMatchObject({
    error: {
      code: "INSUFFICIENT_DISK_SPACE",
      context: { volume: "cache", requiredBytes: 2 * artifact.size, availableBytes: 2 * artifact.size - 1 },
    },
  });
  expect((await artifacts.ensureDownloadCapacity(artifact, artifact, true)).ok).toBe(true);

  // The system error is nested as the cause of another error, as it is when writing fails. It must
  // be found there and take precedence over the requested code.
  const full = Object.assign(new Error("write"), { code: "ENOSPC" });
  const error = new VError("Updater incoming writer failed", { cause: full });
  expect(toTransferUpdateError("TARGET_DOWNLOAD_FAILED", error, new AbortController().signal)).toMatchObject({
    code: "INSUFFICIENT_DISK_SPACE",
    context: { osCode: "ENOSPC" },
  });
});

test("a file that differs from the signed one never reaches the cache", async () => {
  const artifact = await publish();
  const { artifacts, store } = start();
  const other = { ...artifact, sha256: "0".repeat(64) };
  const failed = { code: "TARGET_BYTES_INVALID", retryability: "terminal", context: { failureKind: "integrity" } };
  expect(await artifacts.downloadTarget(other, () => {})).toMatchObject({ error: failed });
  // A wrong hash is a reason to retry, so there are four requests. None has a range, because bytes
  // that failed the check must not be resumed from.
  expect(ranges()).toEqual(Array(4).fill(undefined));
  // The descriptor allows 1 MB but the server sends 3 MB, which is reported as too large rather
  // than as a wrong hash.
  const longer = await artifacts.downloadRollback({ ...artifact, size: MB }, () => {});
  expect(longer).toMatchObject({ error: { code: "ROLLBACK_BYTES_INVALID", context: { failureKind: "tooLarge" } } });
  expect(incoming()).toEqual([]);
  expect(await store.findArtifact(artifact)).toBeUndefined();
});

test("manifest requests are retried after temporary failures, and never follow redirects elsewhere", async () => {
  const artifact = await publish();
  const updater = feed.updaterOf("1.0.0");
  const url = channelManifestUrl(updater, "stable", target);
  const { metadata } = start();
  // Returns the kind of the failure, or `false` on success, with the number of requests that this
  // fault caused.
  const fetchWith = async (fault: FeedFault, signal?: AbortSignal) => {
    feed.requests.length = 0;
    feed.faults.set("/channels/", fault);
    const fetched = await metadata.fetchChannel(url, signal);
    return [!fetched.ok && fetched.error.context.failureKind, feed.requests.length];
  };
  // Manifests get three attempts, one fewer than installers.
  expect(await fetchWith(503)).toEqual(["httpStatus", 3]);
  expect(await fetchWith(404)).toEqual(["httpStatus", 1]);
  expect(await fetchWith("https://elsewhere.example.org/")).toEqual(["redirectPolicy", 1]);
  // The address redirects to itself: the first request and five followed redirects make six, then
  // the limit ends it without a retry.
  expect(await fetchWith(`${feed.origin}/channels/`)).toEqual(["redirectPolicy", 6]);
  // The signal belongs to the caller and covers the whole call, so once it has expired there is no
  // further attempt, though a timeout can otherwise be a reason for one.
  expect(await fetchWith("silence", AbortSignal.timeout(50))).toEqual(["timeout", 1]);
  feed.faults.clear();
  // The installer of 3 MB serves as a manifest that exceeds the limit of 65,536 bytes.
  const tooLong = await metadata.fetchChannel(artifact.url);
  expect(tooLong).toMatchObject({ error: { context: { failureKind: "tooLarge", maxBytes: 65_536 } } });
  const { bytes, ...fetched } = unwrap(await metadata.fetchChannel(url));
  const entry = { ...fetched, size: bytes.length, sha256: sha256(bytes) };
  expect(unwrap(await metadata.revalidate(entry)).length).toBe(entry.size);
  expect(await metadata.revalidate({ ...entry, sha256: "0".repeat(64) })).toMatchObject({ ok: false });
  // One byte above the limit: the entry itself is refused, which `validateReference` tells apart
  // from bytes that don't match.
  expect(await metadata.revalidate({ ...entry, size: 65_537 })).toMatchObject({
    error: { context: { cacheOperation: "validateReference" } },
  });
  unwrap(await metadata.invalidate(entry));
  expect(await metadata.revalidate(entry)).toMatchObject({ error: { context: { cacheOperation: "verifyBytes" } } });
});

test("a server with an expired certificate is rejected", async () => {
  const yesterday = new Date(Date.now() - 86_400_000);
  const dates = { notBeforeDate: new Date(0), notAfterDate: yesterday };
  const { private: key, cert } = await generate([{ name: "commonName", value: "127.0.0.1" }], {
    ...dates,
    algorithm: "sha256",
  });
  // The feed from `beforeEach` must be stopped here, since the cleanup will only see its
  // replacement.
  feed.stop();
  feed = await TestFeed.start("lumoko-scrivo", key + cert);
  await feed.publish("1.1.0", Buffer.from("new"));
  const url = channelManifestUrl(feed.updaterOf("1.0.0"), "stable", target);
  expect(await start().metadata.fetchChannel(url)).toMatchObject({ error: { context: { failureKind: "network" } } });
  // The connection fails during the TLS handshake, so no request reaches the server.
  expect(feed.requests).toEqual([]);
});

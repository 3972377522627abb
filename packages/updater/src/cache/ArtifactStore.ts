import { readdir, rename, rm, stat, statfs, utimes } from "node:fs/promises";
import { isAbsolute, join } from "node:path";
import { assert, exclusiveRunner, sum, VError } from "@zorvy/utils";
import * as v from "valibot";
import type { CacheEntry, CacheKind } from "../CacheEntry.ts";
import { FileReadError } from "../files/openOwnFile.ts";
import { ensureOwnFolder, syncFolder } from "../files/ownFolder.ts";
import { readOwnFile } from "../files/readOwnFile.ts";
import { replaceOwnFile } from "../files/writeOwnFile.ts";
import { logUpdateWarning } from "../log/logUpdateEvent.ts";
import { countSchema, digestSchema, positiveCountSchema } from "../values.ts";
import { CachePins, CLEANUP_FAILURE } from "./CachePins.ts";
import { cacheKeyOf, digestFile } from "./digestFile.ts";
import type { IncomingFile } from "./IncomingFile.ts";
import { IncomingFiles, type PartialDownload } from "./IncomingFiles.ts";
import { type EvictionCandidate, planEviction } from "./planEviction.ts";
import type { ResumeMetadata } from "./ResumeMetadata.ts";

export interface ArtifactStoreOptions {
  userDataPath: string;
  /** The maximum size of the cache. Low disk space may require less. */
  quotaBytes?: number;
  /** Returns the free space for the user on the volume of a folder. */
  measureSpace?: (folder: string) => Promise<number>;
}

type EntryReference = Pick<CacheEntry, "kind" | "cacheKey">;

/** The folders by their names in error messages, with paths relative to the cache. Parents come first. */
const OWN_FOLDERS = { root: "..", cache: ".", manifests: "manifests", artifacts: "artifacts", incoming: "incoming" };
/** The verified properties of a download, with their names in error messages. */
const MEASURED = { size: "size", sha256: "SHA-256", cacheKey: "cache key" };
const DEFAULT_QUOTA = 4 * 1024 ** 3;
const FOLDERS = { channelManifest: "manifests", releaseManifest: "manifests", artifact: "artifacts" };

/**
 * The updater's cache: manifests and installers, named by the digest of their bytes, and unfinished downloads. Every
 * read verifies the data. All operations run one after another, and throw if they fail.
 */
export class ArtifactStore {
  readonly #root: string;
  readonly #quotaBytes: number;
  readonly #measureSpace: (folder: string) => Promise<number>;
  readonly #pins: CachePins;
  readonly #incoming: IncomingFiles;
  readonly #runAlone = exclusiveRunner();
  #isSwept = false;

  constructor({ userDataPath, quotaBytes = DEFAULT_QUOTA, measureSpace = availableBytes }: ArtifactStoreOptions) {
    assert(isAbsolute(userDataPath), "Updater userData path must be absolute");
    assert(v.is(countSchema, quotaBytes), "Updater cache quota is invalid");
    this.#root = join(userDataPath, "updater", "cache");
    this.#quotaBytes = quotaBytes;
    this.#measureSpace = async (folder) => {
      const bytes = await measureSpace(folder);
      assert(v.is(countSchema, bytes), "Updater cache available byte count is invalid");
      return bytes;
    };
    this.#pins = new CachePins(this.#root);
    this.#incoming = new IncomingFiles(join(this.#root, "incoming"));
  }

  /** Creates the folders, and removes unfinished files of an earlier run. All other operations do this first. */
  initialize(): Promise<void> {
    return this.#run("initialize", async () => {});
  }

  /** Returns the free space on the volume of the cache. */
  availableBytes(signal?: AbortSignal): Promise<number> {
    return this.#run("availableBytes", () => this.#measureSpace(this.#root), signal);
  }

  storeCompleted<Kind extends CacheKind>(kind: Kind, bytes: Uint8Array): Promise<{ kind: Kind; cacheKey: string }> {
    return this.#run("storeCompleted", async () => {
      const cacheKey = cacheKeyOf(kind, bytes);
      await replaceOwnFile(this.pathOf({ kind, cacheKey }), bytes, {
        stem: `entry.${cacheKey}`,
        cleanupFailure: CLEANUP_FAILURE,
      });
      return { kind, cacheKey };
    });
  }

  /** Returns the bytes of a manifest, or `null` if it is missing or doesn't match its key. */
  readCompleted(entry: EntryReference, maxBytes: number): Promise<Buffer | null> {
    return this.#run("readCompleted", async () => {
      assert(v.is(positiveCountSchema, maxBytes), "Updater cache read limit is invalid");
      const stored = await readOwnFile(this.pathOf(entry), maxBytes);
      if (!stored.ok && stored.error.isUnavailable) throw stored.error;
      if (!stored.ok || cacheKeyOf(entry.kind, stored.payload) !== entry.cacheKey) return null;
      await this.#touch(entry);
      return stored.payload;
    });
  }

  /** Whether the cache contains exactly these bytes. */
  revalidateCompleted(entry: CacheEntry, signal?: AbortSignal): Promise<boolean> {
    return this.#run("revalidateCompleted", () => this.#isIntact(entry, signal), signal);
  }

  removeCompleted(entry: EntryReference): Promise<void> {
    return this.#run("removeCompleted", () => rm(this.pathOf(entry), { force: true }));
  }

  /** Returns a cached installer with this size and digest, even if nothing refers to it. */
  findArtifact(
    { size, sha256 }: { size: number; sha256: string },
    signal?: AbortSignal,
  ): Promise<CacheEntry<"artifact"> | undefined> {
    return this.#run(
      "findArtifact",
      async () => {
        for (const artifact of await this.#artifacts()) {
          const entry = { kind: "artifact", cacheKey: artifact.id, size, sha256 } as const;
          if (artifact.size === size && (await this.#isIntact(entry, signal))) return entry;
        }
      },
      signal,
    );
  }

  /** Returns the interrupted downloads that can be resumed. */
  listResumableIncoming(): Promise<PartialDownload[]> {
    return this.#run("listResumableIncoming", async () => this.#incoming.partials);
  }

  createIncoming(metadata?: Omit<ResumeMetadata, "schemaVersion" | "localSize">): Promise<IncomingFile> {
    return this.#run("createIncoming", () => this.#incoming.create(metadata));
  }

  /** Opens an interrupted download at its end. Returns `undefined` if it can't be resumed any more. */
  openResumableIncoming(partial: PartialDownload): Promise<IncomingFile | undefined> {
    return this.#run("openResumableIncoming", () => this.#incoming.resume(partial));
  }

  discardIncoming(partial: PartialDownload): Promise<void> {
    return this.#run("discardIncoming", () => this.#incoming.discard(partial));
  }

  /** Moves a closed download into the cache. `entry` is the result of `digestFile`, which is verified again. */
  promoteArtifact(file: IncomingFile, entry: CacheEntry<"artifact">): Promise<void> {
    return this.#run("promoteArtifact", async () => {
      const found = await digestFile(file.path, "artifact");
      for (const [member, name] of Object.entries(MEASURED) as [keyof typeof MEASURED, string][]) {
        assert(found[member] === entry[member], `Updater incoming artifact ${name} changed before promotion`);
      }
      // An existing file with this name is either damaged or identical.
      await rename(file.path, this.pathOf(entry));
      await syncFolder(join(this.#root, "artifacts"));
      await file.discard();
    });
  }

  /**
   * Removes the least recently used files until there is enough space. `kept` are the downloads that will be resumed
   * next.
   */
  reclaimForDownload(
    requiredBytes: number,
    kept: readonly PartialDownload[],
  ): Promise<{ availableBytes: number; reclaimedBytes: number; evictedArtifacts: number; evictedPartials: number }> {
    return this.#run("reclaimForDownload", async () => {
      assert(v.is(countSchema, requiredBytes), "Updater cache required byte count is invalid");
      const availableBytes = await this.#measureSpace(this.#root);
      const evicted = planEviction(await this.#evictionCandidates(kept), {
        usedBytes: await this.#measure(),
        quotaBytes: this.#quotaBytes,
        availableBytes,
        requiredBytes,
      });
      for (const { kind, id } of evicted) {
        if (kind === "artifact") await rm(this.pathOf({ kind, cacheKey: id }), { force: true });
        else await this.#incoming.discard({ id });
      }
      const evictedArtifacts = evicted.filter(({ kind }) => kind === "artifact").length;
      return {
        availableBytes: evicted.length ? await this.#measureSpace(this.#root) : availableBytes,
        reclaimedBytes: sum(evicted.map(({ size }) => size)),
        evictedArtifacts,
        evictedPartials: evicted.length - evictedArtifacts,
      };
    });
  }

  /** Pins the files that the stored state refers to, instead of those that were pinned for it before. */
  syncStatePins(entries: readonly CacheEntry[]): Promise<void> {
    return this.#run("syncStatePins", () => this.#pins.syncState(entries));
  }

  /** Pins the files of an operation until `unpinOperation`. */
  pinOperation(operationId: string, entries: readonly CacheEntry[]): Promise<void> {
    return this.#run("pinOperation", () => this.#pins.pin(operationId, entries));
  }

  unpinOperation(operationId: string): Promise<void> {
    return this.#run("unpinOperation", () => this.#pins.unpin(operationId));
  }

  pathOf({ kind, cacheKey }: EntryReference): string {
    if (!v.is(digestSchema, cacheKey)) throw new VError("Updater cache entry reference is invalid");
    return join(this.#root, FOLDERS[kind], cacheKey);
  }

  #run<T>(operation: string, work: () => Promise<T>, signal?: AbortSignal): Promise<T> {
    return this.#runAlone(async () => {
      try {
        signal?.throwIfAborted();
        await this.#prepare();
        return await work();
      } catch (cause) {
        signal?.throwIfAborted();
        if (cause instanceof VError) throw cause;
        throw new VError("Updater cache operation failed", { cause, additional: { operation } });
      }
    });
  }

  async #prepare(): Promise<void> {
    for (const [name, path] of Object.entries(OWN_FOLDERS)) {
      await ensureOwnFolder(join(this.#root, path)).catch((cause) => {
        if (!(cause instanceof FileReadError)) throw cause;
        throw new VError("Updater cache path is not an owned directory", { cause, additional: { name } });
      });
    }
    if (this.#isSwept) return;
    await this.#incoming.sweep();
    this.#isSwept = true;
  }

  async #isIntact(entry: CacheEntry, signal?: AbortSignal): Promise<boolean> {
    try {
      const found = await digestFile(this.pathOf(entry), entry.kind, signal);
      const isIntact = found.cacheKey === entry.cacheKey && found.size === entry.size && found.sha256 === entry.sha256;
      if (isIntact) await this.#touch(entry);
      return isIntact;
    } catch (error) {
      if (error instanceof FileReadError && !error.isUnavailable) return false;
      throw error;
    }
  }

  /** Updates the time of an entry's last use. */
  async #touch(entry: EntryReference): Promise<void> {
    const now = new Date();
    await utimes(this.pathOf(entry), now, now).catch((error) => logUpdateWarning("cache.entry.touch.failed", error));
  }

  async #evictionCandidates(kept: readonly PartialDownload[]): Promise<EvictionCandidate[]> {
    const pinned = await this.#pins.artifacts();
    const partials = this.#incoming.partials.filter(({ id }) => !kept.some((each) => each.id === id));
    return [
      ...(await this.#artifacts()).filter(({ id }) => !pinned.has(id)),
      ...(await Promise.all(
        partials.map(async ({ id }) => ({ kind: "partial" as const, id, ...(await this.#incoming.measure({ id })) })),
      )),
    ];
  }

  async #artifacts(): Promise<EvictionCandidate[]> {
    const folder = join(this.#root, "artifacts");
    const names = (await readdir(folder)).filter((name) => v.is(digestSchema, name));
    return Promise.all(
      names.map(async (id) => {
        const { size, mtimeMs } = await stat(join(folder, id));
        return { kind: "artifact" as const, id, size, lastUsedAt: mtimeMs };
      }),
    );
  }

  /** Returns the total size of the cache. */
  async #measure(): Promise<number> {
    const entries = await readdir(this.#root, { withFileTypes: true, recursive: true });
    const files = entries.filter((entry) => entry.isFile());
    // A file that was deleted since then has no size.
    const sizes = files.map((file) =>
      stat(join(file.parentPath, file.name)).then(
        ({ size }) => size,
        () => 0,
      ),
    );
    return sum(await Promise.all(sizes));
  }
}

async function availableBytes(folder: string): Promise<number> {
  const { blocks, bavail, bsize } = await statfs(folder);
  // Some network and virtual volumes report no size at all.
  return blocks ? Math.min(bavail * bsize, Number.MAX_SAFE_INTEGER) : Number.MAX_SAFE_INTEGER;
}

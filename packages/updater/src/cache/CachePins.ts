import { join } from "node:path";
import { VError } from "@zorvy/utils";
import * as v from "valibot";
import { type CacheEntry, isCacheEntry } from "../CacheEntry.ts";
import { readOwnFile } from "../files/readOwnFile.ts";
import { replaceOwnFile } from "../files/writeOwnFile.ts";
import { logUpdateEvent } from "../log/logUpdateEvent.ts";
import { cacheKeySchema, digestSchema } from "../values.ts";

/** Logged when a temporary file of the cache can't be removed. */
export const CLEANUP_FAILURE = "cache.temporaryFile.cleanup.failed";

const MAX_BYTES = 256 * 1024;
const MAX_REFERENCES = 16;
/** The id under which the files of the stored state are pinned. */
const STATE_ROOTS = "state-roots";

const reference = v.strictObject({
  kind: v.picklist(["channelManifest", "releaseManifest", "artifact"]),
  cacheKey: digestSchema,
});
const pin = v.strictObject({
  operationId: cacheKeySchema,
  references: v.pipe(v.array(reference), v.minLength(1), v.maxLength(MAX_REFERENCES)),
});
type Pin = v.InferOutput<typeof pin>;
const index = v.strictObject({ schemaVersion: v.literal(1), operationPins: v.pipe(v.array(pin), v.maxLength(64)) });

/** The list of files that must not be evicted from the cache. */
export class CachePins {
  readonly #path: string;

  constructor(cacheFolder: string) {
    this.#path = join(cacheFolder, "index.json");
  }

  /** Returns the keys of the pinned installers. */
  async artifacts(): Promise<ReadonlySet<string>> {
    const references = (await this.#read()).flatMap((each) => each.references);
    return new Set(references.filter(({ kind }) => kind === "artifact").map((each) => each.cacheKey));
  }

  /** Replaces the pins of the stored state. */
  async syncState(entries: readonly CacheEntry[]): Promise<void> {
    await this.#replace(STATE_ROOTS, entries.length ? referencesTo(entries) : undefined);
  }

  /** Replaces the pins of an operation. */
  async pin(operationId: string, entries: readonly CacheEntry[]): Promise<void> {
    checkOperationId(operationId);
    await this.#replace(operationId, referencesTo(entries));
  }

  async unpin(operationId: string): Promise<void> {
    checkOperationId(operationId);
    const isPinned = (await this.#read()).some((each) => each.operationId === operationId);
    if (isPinned) await this.#replace(operationId, undefined);
  }

  async #replace(operationId: string, references: Pin["references"] | undefined): Promise<void> {
    const pins = await this.#read();
    const others = pins.filter((each) => each.operationId !== operationId);
    const next = references ? [...others, { operationId, references }] : others;
    await this.#write(next.sort((a, b) => a.operationId.localeCompare(b.operationId)));
  }

  /** Replaces a damaged list by an empty one. The files of the state are pinned again at each start. */
  async #read(): Promise<Pin[]> {
    const stored = await readOwnFile(this.#path, MAX_BYTES);
    if (!stored.ok && stored.error.problem === "missing") return [];
    if (!stored.ok && stored.error.isUnavailable) throw stored.error;
    if (!stored.ok && stored.error.problem === "notOwned") {
      // The file may belong to another program, so it isn't replaced.
      const additional = { name: "index" };
      throw new VError("Updater cache path is not an owned file", { cause: stored.error, additional });
    }
    const parsed = stored.ok ? parseIndex(stored.payload) : undefined;
    if (parsed && "pins" in parsed) return parsed.pins;
    await this.#write([]);
    const reason = stored.ok ? "json" : stored.error.problem === "size" ? "size" : "changedWhileReading";
    logUpdateEvent("cache.index.recovered", { reason, invalidPathCount: 0, ...parsed });
    return [];
  }

  async #write(operationPins: Pin[]): Promise<void> {
    const document = v.parse(index, { schemaVersion: 1, operationPins });
    await replaceOwnFile(this.#path, Buffer.from(`${JSON.stringify(document, null, 2)}\n`), {
      cleanupFailure: CLEANUP_FAILURE,
    });
  }
}

/** Returns `undefined` for invalid JSON. */
function parseIndex(bytes: Buffer): { pins: Pin[] } | { reason: "schema"; invalidPathCount: number } | undefined {
  try {
    const parsed = v.safeParse(index, JSON.parse(bytes.toString()));
    return parsed.success
      ? { pins: parsed.output.operationPins }
      : { reason: "schema", invalidPathCount: parsed.issues.length };
  } catch {
    return undefined;
  }
}

function checkOperationId(operationId: string): void {
  if (operationId === STATE_ROOTS || !v.is(cacheKeySchema, operationId)) {
    throw new VError("Updater cache operation identifier is invalid");
  }
}

function referencesTo(entries: readonly CacheEntry[]): Pin["references"] {
  const additional = { referenceCount: entries.length };
  if (!entries.length || entries.length > MAX_REFERENCES || !entries.every(isCacheEntry)) {
    throw new VError("Updater cache operation contains invalid references", { additional });
  }
  const references = entries.map(({ kind, cacheKey }) => ({ kind, cacheKey }));
  // The keys are digests that also cover the kind, so they must be unique.
  if (new Set(references.map((each) => each.cacheKey)).size < references.length) {
    throw new VError("Updater cache operation contains duplicate references", { additional });
  }
  return references.sort((a, b) => `${a.kind}\0${a.cacheKey}`.localeCompare(`${b.kind}\0${b.cacheKey}`));
}

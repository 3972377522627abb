import { join } from "node:path";
import { VError } from "@zorvy/utils";
import * as v from "valibot";
import { type CacheEntry, isCacheEntry } from "../CacheEntry.ts";
import { readOwnFile } from "../files/readOwnFile.ts";
import { replaceOwnFile } from "../files/writeOwnFile.ts";
import { logUpdateEvent } from "../log/logUpdateEvent.ts";
import { cacheKey, digest } from "../values.ts";

/** Logged when a temporary file of the cache stays. */
export const CLEANUP_FAILURE = "cache.temporaryFile.cleanup.failed";

const MAX_BYTES = 256 * 1024;
const MAX_REFERENCES = 16;
/** The pin of what the stored state refers to. */
const STATE_ROOTS = "state-roots";

const reference = v.strictObject({
  kind: v.picklist(["channelManifest", "releaseManifest", "artifact"]),
  cacheKey: digest,
});
const pin = v.strictObject({
  operationId: cacheKey,
  references: v.pipe(v.array(reference), v.minLength(1), v.maxLength(MAX_REFERENCES)),
});
type Pin = v.InferOutput<typeof pin>;
const index = v.strictObject({ schemaVersion: v.literal(1), operationPins: v.pipe(v.array(pin), v.maxLength(64)) });

/** The list of the files that the cache must keep, whatever room is needed. */
export class CachePins {
  readonly #path: string;

  constructor(cacheFolder: string) {
    this.#path = join(cacheFolder, "index.json");
  }

  /** The keys of the installers that stay. */
  async artifacts(): Promise<ReadonlySet<string>> {
    const references = (await this.#read()).flatMap((each) => each.references);
    return new Set(references.filter(({ kind }) => kind === "artifact").map((each) => each.cacheKey));
  }

  /** From now on keeps these for the stored state, and no longer those of before. */
  async syncState(entries: readonly CacheEntry[]): Promise<void> {
    await this.#replace(STATE_ROOTS, entries.length ? referencesTo(entries) : undefined);
  }

  /** From now on keeps these for an operation, and no longer those of before. */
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

  /** A damaged list is begun anew. The state is pinned again with each start. */
  async #read(): Promise<Pin[]> {
    const stored = await readOwnFile(this.#path, MAX_BYTES);
    if (!stored.ok && stored.error.problem === "missing") return [];
    if (!stored.ok && stored.error.isUnavailable) throw stored.error;
    if (!stored.ok && stored.error.problem === "notOwned") {
      // It is left for whoever has put it there.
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

/** Nothing for what is no JSON at all. */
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
  if (operationId === STATE_ROOTS || !v.is(cacheKey, operationId)) {
    throw new VError("Updater cache operation identifier is invalid");
  }
}

function referencesTo(entries: readonly CacheEntry[]): Pin["references"] {
  const additional = { referenceCount: entries.length };
  if (!entries.length || entries.length > MAX_REFERENCES || !entries.every(isCacheEntry)) {
    throw new VError("Updater cache operation contains invalid references", { additional });
  }
  const references = entries.map(({ kind, cacheKey }) => ({ kind, cacheKey }));
  // The keys are digests that cover the kinds, too.
  if (new Set(references.map((each) => each.cacheKey)).size < references.length) {
    throw new VError("Updater cache operation contains duplicate references", { additional });
  }
  return references.sort((a, b) => `${a.kind}\0${a.cacheKey}`.localeCompare(`${b.kind}\0${b.cacheKey}`));
}

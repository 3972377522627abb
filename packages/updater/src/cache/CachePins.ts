import { join } from "node:path";
import * as v from "valibot";
import type { CacheEntry } from "../CacheEntry.ts";
import { readOwnFile } from "../files/readOwnFile.ts";
import { replaceOwnFile } from "../files/writeOwnFile.ts";
import { logUpdateEvent } from "../log/logUpdateEvent.ts";
import { cacheKey, digest } from "../values.ts";

const MAX_BYTES = 256 * 1024;
/** The pin of what the stored state refers to. */
const STATE_ROOTS = "state-roots";

const reference = v.strictObject({
  kind: v.picklist(["channelManifest", "releaseManifest", "artifact"]),
  cacheKey: digest,
});
const pin = v.strictObject({
  operationId: cacheKey,
  references: v.pipe(v.array(reference), v.minLength(1), v.maxLength(16)),
});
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
    const others = (await this.#read()).filter(({ operationId }) => operationId !== STATE_ROOTS);
    const references = entries.map(({ kind, cacheKey }) => ({ kind, cacheKey }));
    await this.#write(references.length ? [...others, { operationId: STATE_ROOTS, references }] : others);
  }

  /** A damaged list is begun anew. The state is pinned again with each start. */
  async #read(): Promise<v.InferOutput<typeof pin>[]> {
    const stored = await readOwnFile(this.#path, MAX_BYTES);
    if (!stored.ok && stored.error.problem === "missing") return [];
    if (!stored.ok && stored.error.problem === "unavailable") throw stored.error;
    const pins = stored.ok ? parseIndex(stored.payload) : undefined;
    if (pins) return pins;
    await this.#write([]);
    logUpdateEvent("cache.index.recovered", { reason: stored.ok ? "schema" : stored.error.problem });
    return [];
  }

  async #write(operationPins: v.InferOutput<typeof pin>[]): Promise<void> {
    const document = v.parse(index, { schemaVersion: 1, operationPins });
    await replaceOwnFile(this.#path, Buffer.from(`${JSON.stringify(document, null, 2)}\n`));
  }
}

function parseIndex(bytes: Buffer) {
  try {
    const parsed = v.safeParse(index, JSON.parse(bytes.toString()));
    return parsed.success ? parsed.output.operationPins : undefined;
  } catch {
    return undefined;
  }
}

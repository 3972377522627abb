/*
 * Gives statistics a random UUID that stays the same across starts while its settings file can be
 * read and written. The first request starts a load whose promise later requests share, and a
 * candidate id made up front serves as the answer if reading or writing fails.
 */
import { randomUUID } from "node:crypto";
import { logger } from "@zorvy/signals";
import * as v from "valibot";
import type { SettingsDocument } from "./SettingsDocument.ts";
import { StoredValue } from "./StoredValue.ts";

/**
 * Matches version 4 UUIDs in either case, the form `randomUUID` returns. Ids of offline batches
 * are checked against it too.
 */
export const randomIdSchema = v.pipe(
  v.string(),
  v.regex(/^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/i),
);
const identity = v.object({ version: v.literal(1), clientId: randomIdSchema });

/** The random id of this installation in statistics. */
export class MetricsIdentity {
  readonly #stored: StoredValue<{ version: 1; clientId?: string }>;
  #clientId: Promise<string> | undefined;

  constructor(document: SettingsDocument) {
    this.#stored = new StoredValue(document, (stored) => {
      if (v.is(identity, stored)) return stored;
      const additional = { path: document.path };
      // A missing file arrives as `undefined`, which is normal on a first start and isn't worth a
      // warning.
      if (stored !== undefined)
        logger.warn("Metrics identity has an invalid schema and is replaced", "desktop", { additional });
      return { version: 1 };
    });
  }

  /** Never fails: an id that can't be stored is used until the application ends. */
  getOrCreateClientId(): Promise<string> {
    // Keeps the promise, not the string, so that calls made during the load can't end up with
    // different ids.
    return (this.#clientId ??= this.#load());
  }

  async #load(): Promise<string> {
    const clientId = randomUUID();
    const read = await this.#stored.load();
    if (!read.ok) {
      logger.warn("Failed to read the metrics identity", "desktop", { error: read.error });
      return clientId;
    }
    // A known id wins over the new one; returning `known` itself means that nothing is written.
    const kept = await this.#stored.update((known) => (known.clientId ? known : { version: 1, clientId }));
    if (kept.ok) return kept.payload.clientId!;
    logger.warn("Failed to persist the metrics identity", "desktop", { error: kept.error });
    return clientId;
  }
}

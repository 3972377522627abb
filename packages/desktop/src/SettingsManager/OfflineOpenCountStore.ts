import { randomUUID } from "node:crypto";
import type { FileResult } from "@zorvy/files";
import { logger } from "@zorvy/signals";
import { ok } from "@zorvy/utils";
import * as v from "valibot";
import { randomIdSchema } from "./MetricsIdentity.ts";
import type { SettingsDocument } from "./SettingsDocument.ts";
import { StoredValue } from "./StoredValue.ts";

/** The names of spreadsheets and text documents in statistics. */
const APP_TYPES = ["SE", "PGR"] as const;
export type AppType = (typeof APP_TYPES)[number];

const count = v.pipe(v.number(), v.safeInteger(), v.minValue(0));
const batch = v.object({ batchId: randomIdSchema, clientId: randomIdSchema, appType: v.picklist(APP_TYPES), count });
const offlineOpens = v.object({ counts: v.object({ SE: count, PGR: count }), pending: v.nullable(batch) });

/**
 * A batch of openings that is being reported. It keeps its id until it has been received, so that nothing is counted
 * twice.
 */
export type OfflineOpenBatch = v.InferOutput<typeof batch>;
type OfflineOpens = v.InferOutput<typeof offlineOpens>;

/** Counts documents opened without a network, until they can be reported. */
export class OfflineOpenCountStore {
  readonly #stored: StoredValue<OfflineOpens>;

  constructor(document: SettingsDocument) {
    const none = { counts: { SE: 0, PGR: 0 }, pending: null };
    this.#stored = new StoredValue(document, (stored) => (v.is(offlineOpens, stored) ? stored : none));
  }

  increment(appType: AppType): Promise<FileResult<OfflineOpens>> {
    return this.#stored.update((opens) => {
      const known = opens.counts[appType];
      if (known < Number.MAX_SAFE_INTEGER) return { ...opens, counts: { ...opens.counts, [appType]: known + 1 } };
      logger.warn("Offline open count reached the safe integer limit", "desktop", { additional: { appType } });
      return opens;
    });
  }

  /** Returns the next batch to report, if any. An interrupted report is repeated first. */
  async prepareBatch(clientId: string, skipped: ReadonlySet<AppType>): Promise<FileResult<OfflineOpenBatch | null>> {
    const prepared = await this.#stored.update((opens) => {
      const { counts, pending } = opens;
      const appType = APP_TYPES.find((type) => counts[type] && !skipped.has(type));
      if (pending || !appType) return opens;
      return {
        counts: { ...counts, [appType]: 0 },
        pending: { batchId: randomUUID(), clientId, appType, count: counts[appType] },
      };
    });
    return prepared.ok ? ok(prepared.payload.pending) : prepared;
  }

  /** Removes a batch that was received. */
  clearBatch(batchId: string): Promise<FileResult<OfflineOpens>> {
    return this.#stored.update((opens) => (opens.pending?.batchId === batchId ? { ...opens, pending: null } : opens));
  }
}

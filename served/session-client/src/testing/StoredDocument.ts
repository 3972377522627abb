import { randomUUID } from "node:crypto";
import type { UpdatePayload } from "../routes/inputs.ts";
import type { AssetCheckResult, BundleRecord } from "../routes/responses.ts";

export interface StoredBundle extends BundleRecord {
  id: number;
  bundle: unknown[];
  userId: number;
  timeline: number;
}

export interface StoredSession {
  readonly sessionId: string;
  timeline: number;
  /** Sorted by number, starting with 1. */
  readonly bundles: StoredBundle[];
  readonly history: { timeline: number; reason: string; bundleId: number }[];
}

export interface StoredAsset {
  readonly bytes: Blob;
  /** Only safe pictures can be downloaded. */
  status: "VERIFICATION" | AssetCheckResult["status"];
}

/** The position at which a transmission is stored. */
export interface Receipt {
  readonly sessionId: string;
  readonly bundleId: number;
}

/** A document on the fake server: its snapshot, and the numbered bundles of its sessions. */
export class StoredDocument {
  readonly requestPath: string;
  resourceName: string;
  /** The files of the snapshot by name. */
  readonly files: Record<string, unknown> = {};
  readonly sessions: StoredSession[] = [];
  /** By id: the index in the file, or the user who has added the picture and its index, such as "5:17". */
  readonly assets = new Map<string, StoredAsset>();
  /** The received changes in ranges that other workbooks import. */
  readonly rangeBundles: NonNullable<UpdatePayload["rangeBundles"]>[] = [];
  readonly #receipts = new Map<string, Receipt>();

  constructor(requestPath: string) {
    this.requestPath = requestPath;
    this.resourceName = requestPath.split("/").at(-1)!;
    this.startSession();
  }

  get session(): StoredSession {
    return this.sessions.at(-1)!;
  }

  get lastBundleId(): number {
    return this.session.bundles.length;
  }

  /** The bundles of all sessions, oldest first. */
  get bundles(): StoredBundle[] {
    return this.sessions.flatMap(({ bundles }) => bundles);
  }

  /** Continues the document in a new session, whose bundles are numbered from 1. */
  startSession(): void {
    const history = [{ timeline: 1, reason: "SESSION", bundleId: 0 }];
    this.sessions.push({ sessionId: randomUUID(), timeline: 1, bundles: [], history });
  }

  /** Starts another timeline of the document's history, for example after a new file has been uploaded. */
  startTimeline(reason: string): void {
    const { session, lastBundleId } = this;
    session.timeline++;
    session.history.push({ timeline: session.timeline, reason, bundleId: lastBundleId });
  }

  receiptOf({ transmissionId }: UpdatePayload): Receipt | undefined {
    return this.#receipts.get(transmissionId);
  }

  store({ bundle, transmissionId, rangeBundles }: UpdatePayload, userId: number, compressed: boolean): StoredBundle {
    const { session } = this;
    const stored: StoredBundle = {
      id: session.bundles.length + 1,
      bundle: [...bundle],
      userId,
      timeline: session.timeline,
      transmissionId,
      ...(compressed && { compressed }),
    };
    session.bundles.push(stored);
    if (rangeBundles) this.rangeBundles.push(rangeBundles);
    this.#receipts.set(transmissionId, { sessionId: session.sessionId, bundleId: stored.id });
    return stored;
  }
}

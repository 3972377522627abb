import { randomUUID } from "node:crypto";
import type { AssetVerdict, BundleRecord } from "../routes/answers.ts";
import type { UpdatePayload } from "../routes/inputs.ts";

export interface StoredBundle extends BundleRecord {
  id: number;
  bundle: unknown[];
  userId: number;
  timeline: number;
}

export interface StoredSession {
  readonly sessionId: string;
  timeline: number;
  /** In the order of their numbers, which begin with 1. */
  readonly bundles: StoredBundle[];
  readonly history: { timeline: number; reason: string; bundleId: number }[];
}

/** A picture of a document. */
export interface StoredAsset {
  readonly bytes: Blob;
  /** Only a safe one is given to anybody. */
  status: "VERIFICATION" | AssetVerdict["status"];
}

/** Where a transmission is stored. */
export interface Receipt {
  readonly sessionId: string;
  readonly bundleId: number;
}

/** A document as the session's server has it: the bundles of its sessions, numbered and otherwise untouched. */
export class StoredDocument {
  readonly requestPath: string;
  resourceName: string;
  /** The files of the snapshot that each page starts from, by their names. */
  readonly files: Record<string, unknown> = {};
  readonly sessions: StoredSession[] = [];
  /** By their ids: the index in the file, or the user who has added it and that user's number, as in "5:17". */
  readonly assets = new Map<string, StoredAsset>();
  /** What has come with the bundles for those who import ranges of it. */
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

  /** All bundles of all sessions, oldest first. */
  get bundles(): StoredBundle[] {
    return this.sessions.flatMap(({ bundles }) => bundles);
  }

  /** The bundles go on from here under another session, with numbers from 1. */
  startSession(): void {
    const history = [{ timeline: 1, reason: "SESSION", bundleId: 0 }];
    this.sessions.push({ sessionId: randomUUID(), timeline: 1, bundles: [], history });
  }

  /** Begins another line of the document's history, as after an upload of the whole file. */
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

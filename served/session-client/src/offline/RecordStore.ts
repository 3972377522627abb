import type { IDBPObjectStore } from "idb";
import { countOfflineEdits, type OfflineQueue, type OfflineRecord } from "./OfflineRecord.ts";
import type { OfflineSchema } from "./openOfflineDb.ts";

/** The number of edits that are stored in one piece. */
const EDITS_PER_PIECE = 64;

/** A record as it is stored. Its queue is stored separately in pieces, which are written only when they change. */
export interface StoredRecord extends OfflineRecord {
  editCount?: number;
  /** Changes with each write of the record. */
  revision?: string;
}

/**
 * Some edits of a record's queue. `origin` is the number of the piece: numbers are sorted before strings, so that all
 * pieces precede their record.
 */
export interface StoredPiece {
  readonly stableTabId: string;
  readonly documentId: string;
  readonly origin: number;
  readonly transmissionId: string | null;
  readonly edits: readonly unknown[];
  /** Whether the piece belongs to the same transmission as the previous one. */
  readonly continues: boolean;
}

/** The state of a record that a web page has written last. The next write only changes the differences. */
export interface WrittenRecord {
  readonly record: OfflineRecord;
  readonly editCount: number;
  readonly revision: string;
  readonly pieces: readonly StoredPiece[];
}

/**
 * The records within one transaction. All requests are started without waiting for results, so that the browser
 * completes the transaction even if the web page is busy or closed.
 */
export class RecordStore {
  constructor(
    private readonly store: IDBPObjectStore<OfflineSchema, ["documents"], "documents", "readwrite">,
    /** By tab id. */
    private readonly written: Map<string, WrittenRecord>,
  ) {}

  /**
   * Updates `ts` only if the number of edits has increased, since only the server's confirmations reduce it. Resolves
   * with whether the edits that were written before are still stored.
   */
  putDocument(record: OfflineRecord): Promise<boolean> {
    const { stableTabId, documentId } = record;
    const last = this.written.get(stableTabId);
    const editCount = countOfflineEdits(record.queue);
    const ts = last && editCount <= last.editCount ? last.record.ts : record.ts;
    const pieces = cutQueue(record);
    const revision = crypto.randomUUID();
    const before = this.#ask(this.store.get([stableTabId, documentId, "offline"]));
    for (const [index, piece] of pieces.entries()) {
      if (!isSamePiece(piece, last?.pieces[index])) this.#ask(this.store.put(piece));
    }
    const rest = IDBKeyRange.bound([stableTabId, documentId, pieces.length], [stableTabId, documentId, Infinity]);
    this.#ask(this.store.delete(rest));
    this.#ask(this.store.put({ ...record, ts, queue: [], editCount, revision }));
    this.written.set(stableTabId, { record: { ...record, ts }, editCount, revision, pieces });
    return before.then((stored) => !last || (stored as StoredRecord | undefined)?.revision === last.revision);
  }

  /** Writes the last state of a record completely. */
  putAgain(stableTabId: string): Promise<boolean> {
    const { record } = this.written.get(stableTabId)!;
    this.written.delete(stableTabId);
    return this.putDocument(record);
  }

  deleteDocument(stableTabId: string, documentId: string): void {
    this.#ask(this.store.delete(keyRangeOf(stableTabId, documentId)));
  }

  /** Ignores the error of a single request, because it also rejects the transaction. */
  #ask<T>(request: Promise<T>): Promise<T | undefined> {
    return request.catch(() => undefined);
  }
}

/** Combines stored parts, sorted by key, to complete records. */
export function joinRecords(stored: (StoredRecord | StoredPiece)[]): OfflineRecord[] {
  const records: OfflineRecord[] = [];
  let queue: [string | null, unknown[]][] = [];
  for (const part of stored) {
    if ("edits" in part) {
      if (part.continues) queue.at(-1)?.[1].push(...part.edits);
      else queue.push([part.transmissionId, [...part.edits]]);
    } else {
      const { editCount: _, revision: __, ...record } = part;
      records.push({ ...record, queue: [...record.queue, ...queue] });
      queue = [];
    }
  }
  return records;
}

/** Returns the range of keys for a record and its pieces. */
export function keyRangeOf(stableTabId: string, documentId: string): IDBKeyRange {
  return IDBKeyRange.bound([stableTabId, documentId], [stableTabId, documentId, []]);
}

function cutQueue({
  stableTabId,
  documentId,
  queue,
}: {
  stableTabId: string;
  documentId: string;
  queue: OfflineQueue;
}) {
  const pieces: StoredPiece[] = [];
  for (const [transmissionId, edits] of queue) {
    for (let at = 0; at === 0 || at < edits.length; at += EDITS_PER_PIECE) {
      const origin = pieces.length;
      pieces.push({
        stableTabId,
        documentId,
        origin,
        transmissionId,
        edits: edits.slice(at, at + EDITS_PER_PIECE),
        continues: at > 0,
      });
    }
  }
  return pieces;
}

/** Edits are immutable, so comparing the objects is enough. */
function isSamePiece(piece: StoredPiece, known: StoredPiece | undefined): boolean {
  return (
    known !== undefined &&
    piece.transmissionId === known.transmissionId &&
    piece.continues === known.continues &&
    piece.documentId === known.documentId &&
    piece.stableTabId === known.stableTabId &&
    piece.edits.length === known.edits.length &&
    piece.edits.every((edit, index) => edit === known.edits[index])
  );
}

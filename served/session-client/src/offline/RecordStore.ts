import type { IDBPObjectStore } from "idb";
import { countOfflineEdits, type OfflineQueue, type OfflineRecord } from "./OfflineRecord.ts";
import type { OfflineSchema } from "./openOfflineDb.ts";

/** How many edits are stored together. */
const PIECE = 64;

/** A record as it is stored: most of its queue lies beside it, in pieces that are written only when they change. */
export interface StoredRecord extends OfflineRecord {
  editCount?: number;
  /** Tells one writing of the record from another. */
  revision?: string;
}

/** Some edits of a record's queue. Its number stands in the place of the origin, which puts it before its record. */
export interface StoredPiece {
  readonly stableTabId: string;
  readonly documentId: string;
  readonly origin: number;
  readonly transmissionId: string | null;
  readonly edits: readonly unknown[];
  /** Whether it belongs to the same transmission as the piece before it. */
  readonly continues: boolean;
}

/** What a page has written last of a record. The next writing changes only what isn't the same any more. */
export interface WrittenRecord {
  readonly record: OfflineRecord;
  readonly editCount: number;
  readonly revision: string;
  readonly pieces: readonly StoredPiece[];
}

/**
 * The records within one transaction. Nothing here waits for an answer: the browser finishes the transaction by itself,
 * however busy the page is, and also if that is closed.
 */
export class RecordStore {
  constructor(
    private readonly store: IDBPObjectStore<OfflineSchema, ["documents"], "documents", "readwrite">,
    /** By the ids of their tabs. */
    private readonly written: Map<string, WrittenRecord>,
  ) {}

  /**
   * Its time changes only when there are more edits, as fewer are the server's work. Resolves with whether the edits
   * that were written before are still there.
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

  /** Writes the last state of a record whole. */
  putAgain(stableTabId: string): Promise<boolean> {
    const { record } = this.written.get(stableTabId)!;
    this.written.delete(stableTabId);
    return this.putDocument(record);
  }

  deleteDocument(stableTabId: string, documentId: string): void {
    this.#ask(this.store.delete(keysOf(stableTabId, documentId)));
  }

  /** The transaction fails with any of its requests, and tells of that. */
  #ask<T>(request: Promise<T>): Promise<T | undefined> {
    return request.catch(() => undefined);
  }
}

/** Puts records together from all that is stored of them, in the order of its keys. */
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

/** The keys of a record and of its pieces. */
export function keysOf(stableTabId: string, documentId: string): IDBKeyRange {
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
    for (let at = 0; at === 0 || at < edits.length; at += PIECE) {
      const origin = pieces.length;
      pieces.push({
        stableTabId,
        documentId,
        origin,
        transmissionId,
        edits: edits.slice(at, at + PIECE),
        continues: at > 0,
      });
    }
  }
  return pieces;
}

/** Edits never change, so the same objects are the same edits. */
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

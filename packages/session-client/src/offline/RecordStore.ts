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

/** The pieces that were written last. The next writing changes only those that aren't the same any more. */
export interface WrittenPieces {
  revision?: string;
  pieces: StoredPiece[];
}

/** The records within one transaction. */
export class RecordStore {
  constructor(
    private readonly store: IDBPObjectStore<OfflineSchema, ["documents"], "documents", "readwrite">,
    private readonly written: WrittenPieces,
  ) {}

  async getDocument(stableTabId: string, documentId: string): Promise<OfflineRecord | undefined> {
    return joinRecords(await this.store.getAll(keysOf(stableTabId, documentId)))[0];
  }

  /** Returns what is stored of a record beside its edits. */
  async getStored(stableTabId: string, documentId: string): Promise<StoredRecord | undefined> {
    return (await this.store.get([stableTabId, documentId, "offline"])) as StoredRecord | undefined;
  }

  async putDocument(record: OfflineRecord): Promise<void> {
    const { stableTabId, documentId } = record;
    const stored = await this.getStored(stableTabId, documentId);
    const known = stored?.revision && stored.revision === this.written.revision ? this.written.pieces : [];
    const pieces = cutQueue(record);
    const revision = crypto.randomUUID();
    const changes: Promise<unknown>[] = pieces
      .filter((piece, index) => !isSamePiece(piece, known[index]))
      .map((piece) => this.store.put(piece));
    changes.push(
      this.store.delete(
        IDBKeyRange.bound([stableTabId, documentId, pieces.length], [stableTabId, documentId, Infinity]),
      ),
      this.store.put({ ...record, queue: [], editCount: countOfflineEdits(record.queue), revision }),
    );
    Object.assign(this.written, { revision, pieces });
    await Promise.all(changes);
  }

  async deleteDocument(stableTabId: string, documentId: string): Promise<void> {
    await this.store.delete(keysOf(stableTabId, documentId));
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

import { isEqual } from "@zorvy/utils";
import type { SharedString } from "./sharedStrings.ts";

/** The maximum number of strings that are copied when one is appended. */
const CHUNK = 1024;

/**
 * The shared strings of a workbook. Lists share their chunks and copy only the last one before changing it. An array
 * would have to be copied completely for every typed text.
 */
export class StringList implements Iterable<SharedString> {
  /** All chunks except the last are full. */
  #chunks: SharedString[][] = [];
  #length = 0;
  /** The chunks before this index are shared with other lists. */
  #firstOwn = 0;

  static of(items: Iterable<SharedString>): StringList {
    const list = new StringList();
    for (const item of items) list.#append(item);
    return list;
  }

  /** Returns a copy that can be changed independently. */
  static fork(list: StringList): StringList {
    const copy = new StringList();
    copy.#chunks = list.#chunks.slice();
    copy.#length = list.#length;
    copy.#firstOwn = list.#firstOwn = list.#chunks.length;
    return copy;
  }

  get length(): number {
    return this.#length;
  }

  at(index: number): SharedString | undefined {
    return this.#chunks[Math.floor(index / CHUNK)]?.[index % CHUNK];
  }

  slice(from = 0, to = this.#length): SharedString[] {
    const first = Math.floor(from / CHUNK);
    const chunks = this.#chunks.slice(first, Math.ceil(to / CHUNK));
    return chunks.flat().slice(from - first * CHUNK, to - first * CHUNK);
  }

  /** Whether both contain the same strings. Shared chunks are skipped. */
  equals(other: StringList): boolean {
    return isEqual(this.#chunks, other.#chunks);
  }

  /** Like `splice` of an array. Fast at the end, where nearly all changes are made. */
  splice(index: number, count: number, ...items: SharedString[]): SharedString[] {
    const rest = index < this.#length ? this.slice(index) : [];
    this.#cut(Math.min(index, this.#length));
    for (const item of items) this.#append(item);
    for (const item of rest.slice(count)) this.#append(item);
    return rest.slice(0, count);
  }

  *[Symbol.iterator](): Generator<SharedString, void> {
    for (const chunk of this.#chunks) yield* chunk;
  }

  toJSON(): SharedString[] {
    return this.slice();
  }

  #append(item: SharedString): void {
    if (this.#length % CHUNK) this.#ownLast().push(item);
    else this.#chunks.push([item]);
    this.#length++;
  }

  #cut(length: number): void {
    if (length === this.#length) return;
    this.#chunks.length = Math.ceil(length / CHUNK);
    this.#length = length;
    if (length % CHUNK) this.#ownLast().length = length % CHUNK;
  }

  #ownLast(): SharedString[] {
    const last = this.#chunks.length - 1;
    if (last < this.#firstOwn) {
      this.#chunks[last] = this.#chunks[last]!.slice();
      this.#firstOwn = last;
    }
    return this.#chunks[last]!;
  }
}

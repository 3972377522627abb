import { VError } from "../errors/VError.ts";

/** Buffers of up to this length are never compacted. */
const MIN_ALLOCATE_SIZE = 64;

/** A first-in first-out queue. Unlike `shift` of an array, `dequeue` doesn't move the other values. */
export class RingQueue<T> {
  private readonly buffer: (T | undefined)[] = [];
  private firstIndex = 0;

  /** The capacity is only a hint: the buffer grows as needed. */
  constructor(initialCapacity = 0) {
    if (!(initialCapacity >= 0)) throw new Error("Initial capacity must be a non-negative number");
  }

  static from<T>(values: Iterable<T>): RingQueue<T> {
    const queue = new RingQueue<T>();
    for (const value of values) queue.enqueue(value);
    return queue;
  }

  size(): number {
    return this.buffer.length - this.firstIndex;
  }

  isEmpty(): boolean {
    return this.size() === 0;
  }

  enqueue(value: T): void {
    const { buffer, firstIndex } = this;
    if (buffer.length > MIN_ALLOCATE_SIZE && firstIndex > buffer.length / 2) {
      buffer.copyWithin(0, firstIndex);
      buffer.length -= firstIndex;
      this.firstIndex = 0;
    }
    buffer.push(value);
  }

  /** Removes and returns the oldest value. Throws if the queue is empty. */
  dequeue(): T {
    const value = this.peek();
    this.buffer[this.firstIndex++] = undefined;
    return value;
  }

  peek(): T {
    if (this.isEmpty()) throw new VError("Queue is empty");
    return this.buffer[this.firstIndex] as T;
  }

  clear(): void {
    this.buffer.length = this.firstIndex = 0;
  }

  toArray(): T[] {
    return [...this];
  }

  *[Symbol.iterator](): IterableIterator<T> {
    for (let i = this.firstIndex; i < this.buffer.length; i++) yield this.buffer[i] as T;
  }
}

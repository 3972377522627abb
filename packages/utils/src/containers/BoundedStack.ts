import { VError } from "../errors/VError.ts";

/** A stack of limited capacity that drops its oldest values when it is full. */
export class BoundedStack<T> {
  private items: (T | undefined)[] = [];
  /** The index of the oldest value. The others follow it and wrap around the end of the array. */
  private head = 0;
  private count = 0;

  constructor(private capacity: number) {
    assertCapacity(capacity);
  }

  static from<T>(values: Iterable<T>, capacity: number): BoundedStack<T> {
    const stack = new BoundedStack<T>(capacity);
    stack.push(...values);
    return stack;
  }

  get size(): number {
    return this.count;
  }

  isEmpty(): boolean {
    return this.count === 0;
  }

  isFull(): boolean {
    return this.count === this.capacity;
  }

  getCapacity(): number {
    return this.capacity;
  }

  /** Changes the capacity. If it becomes smaller, the oldest values are dropped. */
  setCapacity(capacity: number): void {
    assertCapacity(capacity);
    const newest = [...this].slice(0, capacity);
    this.capacity = capacity;
    this.items = newest.reverse();
    this.head = 0;
    this.count = newest.length;
  }

  push(...values: T[]): void {
    if (this.capacity === 0) return;
    for (const value of values) {
      this.items[this.indexOf(this.count)] = value;
      if (this.isFull()) this.head = this.indexOf(1);
      else this.count++;
    }
  }

  /** Removes and returns the newest value. */
  pop(): T | undefined {
    if (this.isEmpty()) return undefined;
    const index = this.indexOf(--this.count);
    const value = this.items[index];
    this.items[index] = undefined;
    return value;
  }

  peek(): T | undefined {
    return this.last();
  }

  last(): T | undefined {
    return this.isEmpty() ? undefined : this.items[this.indexOf(this.count - 1)];
  }

  first(): T | undefined {
    return this.isEmpty() ? undefined : this.items[this.head];
  }

  clear(): void {
    this.items = [];
    this.head = this.count = 0;
  }

  toArray(): T[] {
    return [...this];
  }

  /** Iterates from the newest value to the oldest. */
  *[Symbol.iterator](): IterableIterator<T> {
    for (let i = this.count - 1; i >= 0; i--) yield this.items[this.indexOf(i)] as T;
  }

  private indexOf(position: number): number {
    return (this.head + position) % this.capacity;
  }
}

function assertCapacity(capacity: number): void {
  if (capacity < 0) throw new VError("Capacity must be at least 0");
}

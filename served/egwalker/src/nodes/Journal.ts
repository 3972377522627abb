/** Writes fields so that the writes can be reverted. */
export class Journal {
  /** Three entries for each write: the object, the key and the previous value. */
  #writes: unknown[] = [];

  constructor(private readonly onWrite: (target: object, key: PropertyKey) => void) {}

  write<Target extends object, Key extends keyof Target>(target: Target, key: Key, value: Target[Key]): void {
    if (target[key] === value) return;
    this.onWrite(target, key);
    this.#writes.push(target, key, target[key]);
    target[key] = value;
  }

  /** Returns all writes since the last call, for `putBack`. */
  take(): readonly unknown[] {
    const writes = this.#writes;
    this.#writes = [];
    return writes;
  }

  putBack(writes: readonly unknown[]): void {
    for (let at = writes.length - 3; at >= 0; at -= 3) {
      const [target, key] = [writes[at] as any, writes[at + 1] as PropertyKey];
      this.onWrite(target, key);
      target[key] = writes[at + 2];
    }
  }
}

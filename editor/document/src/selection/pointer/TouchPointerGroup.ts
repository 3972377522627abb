const WINDOW_MS = 80;

/** The fingers that touch the screen nearly simultaneously at the start of a gesture, until the group is closed. */
export class TouchPointerGroup {
  #isClosed = false;
  #startedAt: number | undefined;
  readonly #ids = new Set<number>();

  get count(): number {
    return this.#ids.size;
  }

  collect({ timeStamp, pointerId }: PointerEvent): void {
    if (this.#isClosed) return;
    this.#startedAt ??= timeStamp;
    if (timeStamp - this.#startedAt <= WINDOW_MS) this.#ids.add(pointerId);
  }

  /** Stops accepting fingers, and returns their number. */
  close(): number {
    this.#isClosed = true;
    return this.count;
  }

  has(pointerId: number): boolean {
    return this.#ids.has(pointerId);
  }

  /** Returns the entries of a map for the fingers in this group. */
  activePointers<Pointer>(pointers: ReadonlyMap<number, Pointer>): Pointer[] {
    return [...this.#ids].flatMap((id) => (pointers.has(id) ? [pointers.get(id)!] : []));
  }

  reset(): void {
    this.#isClosed = false;
    this.#startedAt = undefined;
    this.#ids.clear();
  }
}

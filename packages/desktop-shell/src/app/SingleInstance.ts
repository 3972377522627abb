import type { Server } from "node:net";
import { handOver, type LaterStart, receiveLaterStarts } from "./handOver.ts";
import { type Holder, InstanceLock } from "./InstanceLock.ts";

/** Keeps the application to one process per user folder. A later start passes its arguments on and ends. */
export class SingleInstance {
  readonly #onStart: (start: LaterStart) => void;
  #lock: InstanceLock | undefined;
  #server: Server | undefined;
  #other: Holder | undefined;

  constructor(onStart: (start: LaterStart) => void) {
    this.#onStart = onStart;
  }

  get isHeld(): boolean {
    return this.#server !== undefined;
  }

  acquire(folder: string): boolean {
    this.#lock ??= new InstanceLock(folder);
    const { isOwn, holder } = this.#lock.acquire();
    this.#other = isOwn ? undefined : holder;
    if (isOwn) this.#server ??= receiveLaterStarts(holder, this.#onStart);
    return isOwn;
  }

  /** Whether another instance runs by now, which then hears what the user wanted of this one. */
  findOther(): boolean {
    this.#other = this.#lock?.findOther();
    return !!this.#other;
  }

  release(): void {
    this.#server?.close();
    this.#server = undefined;
    this.#lock?.release();
  }

  /** When another instance was found to run, lets it know what the user wanted of this one. */
  async passOn(start: LaterStart): Promise<void> {
    if (this.#other) await handOver(this.#other, start);
  }
}

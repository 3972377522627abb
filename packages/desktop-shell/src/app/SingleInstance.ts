import { setTimeout as delay } from "node:timers/promises";
import { handOver, type LaterStart, receiveLaterStarts } from "./handOver.ts";
import { type Holder, InstanceLock } from "./InstanceLock.ts";

/** The running instance may still be busy with its own start. */
const ATTEMPTS = 50;
const PAUSE_MS = 100;

/** Keeps the application to one process per user folder. A later start passes its arguments on and ends. */
export class SingleInstance {
  readonly #onStart: (start: LaterStart) => Promise<void>;
  #folder: string | undefined;
  #lock: InstanceLock | undefined;
  #leave: (() => void) | undefined;
  #other: Holder | undefined;

  /** A later start waits until `onStart` has settled. */
  constructor(onStart: (start: LaterStart) => Promise<void>) {
    this.#onStart = onStart;
  }

  /** Throws when the folder takes no files. Another one may be tried then. */
  acquire(folder: string): boolean {
    if (folder !== this.#folder) this.#lock = new InstanceLock(folder);
    this.#folder = folder;
    const { isOwn, holder } = this.#lock!.acquire();
    this.#other = isOwn ? undefined : holder;
    if (isOwn) this.#leave ??= receiveLaterStarts(holder, this.#onStart);
    return isOwn;
  }

  /** Whether another instance runs by now, which then hears what the user wanted of this one. */
  findOther(): boolean {
    this.#other = this.#lock?.findOther();
    return !!this.#other;
  }

  release(): void {
    // Whoever waits to be heard finds the lock free then.
    this.#lock?.release();
    this.#leave?.();
    this.#leave = undefined;
  }

  /**
   * When another instance was found to run, lets it know what the user wanted of this one. Returns false when that has
   * ended without hearing of it, and nobody has followed.
   */
  async passOn(start: LaterStart): Promise<boolean> {
    for (let attempt = 0; this.#other && attempt < ATTEMPTS; attempt++) {
      if (await handOver(this.#other, start)) {
        this.#other = undefined;
        return true;
      }
      await delay(PAUSE_MS);
      this.findOther();
    }
    return !!this.#other;
  }
}

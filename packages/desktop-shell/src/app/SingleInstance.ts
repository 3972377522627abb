import { setTimeout as delay } from "node:timers/promises";
import { forwardLaunch, receiveSecondLaunches, type SecondLaunch } from "./forwardLaunch.ts";
import { InstanceLock, type LockHolder } from "./InstanceLock.ts";

/** The running instance may still be starting. */
const ATTEMPTS = 50;
const PAUSE_MS = 100;

/** Limits the application to one process per user folder. A second launch passes its arguments on and ends. */
export class SingleInstance {
  readonly #onStart: (start: SecondLaunch) => Promise<void>;
  #folder: string | undefined;
  #lock: InstanceLock | undefined;
  #leave: (() => void) | undefined;
  #other: LockHolder | undefined;

  /** A second launch waits until `onStart` has settled. */
  constructor(onStart: (start: SecondLaunch) => Promise<void>) {
    this.#onStart = onStart;
  }

  /**
   * Returns whether this process holds the lock. Throws if the folder isn't writable; another folder can be tried then.
   */
  acquire(folder: string): boolean {
    if (folder !== this.#folder) this.#lock = new InstanceLock(folder);
    this.#folder = folder;
    const { isOwn, holder } = this.#lock!.acquire();
    this.#other = isOwn ? undefined : holder;
    if (isOwn) this.#leave ??= receiveSecondLaunches(holder, this.#onStart);
    return isOwn;
  }

  /** Whether another instance is running by now, which can receive this launch. */
  findOther(): boolean {
    this.#other = this.#lock?.findOther();
    return !!this.#other;
  }

  release(): void {
    // The lock is released first, so that waiting launches can take it.
    this.#lock?.release();
    this.#leave?.();
    this.#leave = undefined;
  }

  /**
   * Passes the launch on to the other running instance. Returns `false` if that ended without receiving it, and no
   * other has replaced it.
   */
  async forward(start: SecondLaunch): Promise<boolean> {
    for (let attempt = 0; this.#other && attempt < ATTEMPTS; attempt++) {
      if (await forwardLaunch(this.#other, start)) {
        this.#other = undefined;
        return true;
      }
      await delay(PAUSE_MS);
      this.findOther();
    }
    return !!this.#other;
  }
}

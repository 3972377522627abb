import { mock } from "node:test";
import { setImmediate } from "node:timers/promises";

const START = 1_800_000_000_000;

/** Turns of the event loop that a chain of promises may need before the next timer runs. */
const TURNS = 3;

interface Timer {
  readonly run: () => void;
  readonly interval: number | undefined;
  at: number;
}

/**
 * A clock that runs as fast as the computer allows, also outside of tests. Only one instance can be active in a
 * process.
 */
export class VirtualTime {
  readonly #now = performance.now;
  readonly #own = { setTimeout, clearTimeout, setInterval, clearInterval };
  /** In the order in which the timers were started. */
  readonly #timers = new Map<number, Timer>();
  #time = 0;
  #count = 0;

  constructor() {
    mock.timers.enable({ apis: ["Date"], now: START });
    performance.now = () => this.#time;
    const start =
      (isRepeated: boolean) =>
      (work: (...args: unknown[]) => void, delay = 0, ...args: unknown[]) => {
        const wait = Math.max(delay, 1);
        const timer = { run: () => work(...args), interval: isRepeated ? wait : undefined, at: this.#time + wait };
        this.#timers.set(++this.#count, timer);
        return this.#count;
      };
    const end = (id?: number) => this.#timers.delete(id!);
    const timers = { setTimeout: start(false), clearTimeout: end, setInterval: start(true), clearInterval: end };
    Object.assign(globalThis, timers);
  }

  /** Advances the time and runs all timers that become due. */
  async pass(milliseconds: number): Promise<void> {
    const end = this.#time + milliseconds;
    for (;;) {
      for (let turn = 0; turn < TURNS; turn++) await setImmediate();
      const [id, next] = this.#next();
      if (!next || next.at > end) break;
      this.#moveTo(next.at);
      if (next.interval === undefined) this.#timers.delete(id);
      else next.at += next.interval;
      next.run();
    }
    this.#moveTo(end);
  }

  /** Advances the time without running the timers that become due. */
  skip(milliseconds: number): void {
    this.#moveTo(this.#time + milliseconds);
  }

  end(): void {
    mock.timers.reset();
    performance.now = this.#now;
    Object.assign(globalThis, this.#own);
  }

  #next(): [id: number, timer?: Timer] {
    let next: [number, Timer?] = [0];
    for (const entry of this.#timers) if (!next[1] || entry[1].at < next[1].at) next = entry;
    return next;
  }

  #moveTo(time: number): void {
    this.#time = time;
    mock.timers.setTime(START + Math.round(time));
  }
}

import { mock } from "node:test";
import { setImmediate } from "node:timers/promises";

const STEP_MS = 10;

/** Time that passes as fast as the computer allows, also outside of tests. Only one can run in a process. */
export class VirtualTime {
  readonly #now = performance.now;

  constructor() {
    mock.timers.enable({ apis: ["setTimeout", "setInterval", "Date"], now: 1_800_000_000_000 });
    performance.now = () => Date.now() - 1_800_000_000_000;
  }

  /** Lets everything happen that is due within this time. */
  async pass(milliseconds: number): Promise<void> {
    for (let left = milliseconds; left > 0; left -= STEP_MS) {
      mock.timers.tick(Math.min(left, STEP_MS));
      for (let turn = 0; turn < 3; turn++) await setImmediate();
    }
  }

  end(): void {
    mock.timers.reset();
    performance.now = this.#now;
  }
}

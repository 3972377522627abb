import { SeededRandom } from "@zorvy/utils/testing";

export interface NetworkTroubleOptions {
  readonly seed: number;
  /** One in this number of messages is disturbed, on average. */
  readonly oneIn: number;
  /** The maximum delay in milliseconds. Messages with different delays overtake each other. */
  readonly maxDelay: number;
}

export type RequestTrouble = "loseRequest" | "loseAnswer" | "double" | "delayRequest" | "delayAnswer" | 429 | 503;
export type PushTrouble = "lose" | "double" | "delay" | "close";

const REQUEST_TROUBLES: readonly RequestTrouble[] = [
  "loseRequest",
  "loseAnswer",
  "double",
  "delayRequest",
  "delayAnswer",
  429,
  503,
];
const PUSH_TROUBLES: readonly PushTrouble[] = ["lose", "double", "delay", "close"];

export interface MessageTrouble<Trouble> {
  readonly trouble: Trouble | undefined;
  readonly delay: number;
}

/**
 * Simulates an unreliable network. The problems of each user depend only on the seed, not on the order in which
 * messages of different users arrive.
 */
export class NetworkTroubles {
  readonly #options: NetworkTroubleOptions;
  readonly #dice = new Map<string, SeededRandom>();
  #isOver = false;

  constructor(options: NetworkTroubleOptions) {
    this.#options = options;
  }

  /** From now on, all messages arrive once and without delay. */
  end(): void {
    this.#isOver = true;
  }

  ofRequest(userId: number): MessageTrouble<RequestTrouble> {
    return this.#next(`request ${userId}`, REQUEST_TROUBLES);
  }

  ofPush(userId: number): MessageTrouble<PushTrouble> {
    return this.#next(`push ${userId}`, PUSH_TROUBLES);
  }

  #next<Trouble>(line: string, troubles: readonly Trouble[]): MessageTrouble<Trouble> {
    const { seed, oneIn, maxDelay } = this.#options;
    if (this.#isOver) return { trouble: undefined, delay: 0 };
    let dice = this.#dice.get(line);
    if (!dice) this.#dice.set(line, (dice = SeededRandom.of(`${seed} ${line}`)));
    const delay = dice.below(maxDelay + 1);
    const trouble = dice.pick(troubles);
    return { trouble: dice.oneIn(oneIn) ? trouble : undefined, delay };
  }
}

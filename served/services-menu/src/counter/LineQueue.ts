import { startTimer } from "@zorvy/utils";

const MOST_LINES = 42;
const PAUSE_MS = 15;
/** The lines hold nothing but ASCII. */
const MOST_KEPT_ALIVE = 60_000;

/** What a line says, by the names of its fields. Empty ones are left out. */
export type LineFields = Readonly<Record<string, string | number | undefined>>;

/**
 * Sends lines to a counter, many at a time. Nobody waits for them, and what gets lost isn't sent again.
 *
 *     queue.push(counterLine("690.2354", { "-msg": message }));
 */
export class LineQueue {
  #lines: string[] = [];
  #cancelTimer = () => {};

  constructor(private readonly address: string) {}

  /** Each line waits a moment for the next one. */
  push(line: string): void {
    this.#cancelTimer();
    this.#lines.push(line);
    if (this.#lines.length < MOST_LINES) this.#cancelTimer = startTimer(() => this.flush(), PAUSE_MS);
    else this.flush();
  }

  /** Sends at once what waits for more lines. */
  flush(): void {
    this.#cancelTimer();
    if (!this.#lines.length) return;
    const body = this.#lines.join("\r\n");
    this.#lines = [];
    // It goes out even when the page is closed, as far as browsers allow that. The page's address isn't for the counter.
    const keepalive = body.length < MOST_KEPT_ALIVE;
    const options = { method: "POST", mode: "no-cors", credentials: "include", referrerPolicy: "no-referrer" } as const;
    fetch(this.address, { ...options, body, keepalive }).catch(() => {});
  }
}

/** Counters tell kinds of events by their paths. */
export function counterLine(path: string, fields: LineFields): string {
  const variables = Object.entries(fields)
    .filter(([, value]) => value !== undefined && value !== "")
    .map(([name, value]) => `${name}=${encode(String(value))}`);
  const said = variables.length ? `/vars=${variables.join()}` : "";
  return `/path=${path}${said}/cts=${Date.now()}/*`;
}

/** Nothing of it may look like the end of a field or of the line. A text that was cut can end in half a character. */
function encode(value: string): string {
  return encodeURIComponent(value.toWellFormed()).replaceAll("*", "%2A");
}

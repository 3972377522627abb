const MAX_LINES = 42;
const PAUSE_MS = 15;
/**
 * The maximum size of pending requests that continue after the web page is closed. Browsers reject larger ones. Lines
 * are ASCII, so their length is their size in bytes.
 */
const MAX_KEEPALIVE_BYTES = 60_000;
let keptAlive = 0;

/** The fields of a line by name. Empty ones are omitted. */
export type CounterLineFields = Readonly<Record<string, string | number | undefined>>;

/**
 * Sends lines to a counter in batches. Failed requests aren't repeated.
 *
 *     queue.push(counterLine("690.2354", { "-msg": message }));
 */
export class CounterLineQueue {
  /** The queued lines, and the timer that sends them. */
  lines: readonly string[] = [];
  timer: ReturnType<typeof setTimeout> | undefined;

  /** `outlivesPage` completes requests even if the web page is closed. */
  constructor(
    private readonly address: string,
    private readonly outlivesPage = true,
  ) {}

  /** Queues a line. It is sent after a short pause, or when enough lines are queued. */
  push(line: string): void {
    clearTimeout(this.timer);
    this.lines = [...this.lines, line];
    if (this.lines.length < MAX_LINES) this.timer = setTimeout(() => this.flush(), PAUSE_MS);
    else this.flush();
  }

  /** Sends all queued lines immediately. */
  flush(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    const body = this.lines.join("\r\n");
    this.lines = [];
    if (!body || !this.address) return;
    // Continues after the web page is closed, within the browser's limit. The counter doesn't receive the address of
    // the web page.
    const keepalive = this.outlivesPage && keptAlive + body.length < MAX_KEEPALIVE_BYTES;
    const bytes = keepalive ? body.length : 0;
    keptAlive += bytes;
    const options = { method: "POST", mode: "no-cors", credentials: "include", referrerPolicy: "no-referrer" } as const;
    const end = () => {
      keptAlive -= bytes;
    };
    fetch(this.address, { ...options, body, keepalive }).then(end, end);
  }
}

/** Formats an event as a line. `path` identifies the kind of event. */
export function formatCounterLine(path: string, fields: CounterLineFields): string {
  const variables = formatCounterVariables(fields);
  return `/path=${path}${variables && `/vars=${variables}`}/cts=${Date.now()}/*`;
}

/** Formats the fields of a line. */
export function formatCounterVariables(fields: CounterLineFields): string {
  return Object.entries(fields)
    .filter(([, value]) => value !== undefined && value !== "")
    .map(([name, value]) => `${name}=${encode(String(value))}`)
    .join();
}

/**
 * Escapes all characters that could end a field or line. A truncated string can end with a lone surrogate, which is
 * replaced.
 */
function encode(value: string): string {
  return encodeURIComponent(value.toWellFormed()).replaceAll("*", "%2A");
}

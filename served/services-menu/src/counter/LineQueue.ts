const MOST_LINES = 42;
const PAUSE_MS = 15;
/**
 * Browsers refuse what is to outlive the page once so many bytes are on their way. The lines hold nothing but ASCII.
 */
const MOST_KEPT_ALIVE = 60_000;
let keptAlive = 0;

/** What a line says, by the names of its fields. Empty ones are left out. */
export type LineFields = Readonly<Record<string, string | number | undefined>>;

/**
 * Sends lines to a counter, many at a time. Nobody waits for them, and what gets lost isn't sent again.
 *
 *     queue.push(counterLine("690.2354", { "-msg": message }));
 */
export class LineQueue {
  /** What waits for more lines, and until when. */
  lines: readonly string[] = [];
  timer: ReturnType<typeof setTimeout> | undefined;

  /** Without `outlivesPage`, what is on its way as the page is closed gets lost. */
  constructor(
    private readonly address: string,
    private readonly outlivesPage = true,
  ) {}

  /** Each line waits a moment for the next one. */
  push(line: string): void {
    clearTimeout(this.timer);
    this.lines = [...this.lines, line];
    if (this.lines.length < MOST_LINES) this.timer = setTimeout(() => this.flush(), PAUSE_MS);
    else this.flush();
  }

  /** Sends at once what waits for more lines. */
  flush(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    const body = this.lines.join("\r\n");
    this.lines = [];
    if (!body || !this.address) return;
    // It goes out even when the page is closed, as far as browsers allow that. The page's address isn't for the
    // counter.
    const keepalive = this.outlivesPage && keptAlive + body.length < MOST_KEPT_ALIVE;
    const bytes = keepalive ? body.length : 0;
    keptAlive += bytes;
    const options = { method: "POST", mode: "no-cors", credentials: "include", referrerPolicy: "no-referrer" } as const;
    const end = () => {
      keptAlive -= bytes;
    };
    fetch(this.address, { ...options, body, keepalive }).then(end, end);
  }
}

/** Counters tell kinds of events by their paths. */
export function counterLine(path: string, fields: LineFields): string {
  const variables = counterVariables(fields);
  return `/path=${path}${variables && `/vars=${variables}`}/cts=${Date.now()}/*`;
}

/** The fields of a line as one text. */
export function counterVariables(fields: LineFields): string {
  return Object.entries(fields)
    .filter(([, value]) => value !== undefined && value !== "")
    .map(([name, value]) => `${name}=${encode(String(value))}`)
    .join();
}

/** Nothing of it may look like the end of a field or of the line. A text that was cut can end in half a character. */
function encode(value: string): string {
  return encodeURIComponent(value.toWellFormed()).replaceAll("*", "%2A");
}

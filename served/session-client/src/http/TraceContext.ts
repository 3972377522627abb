/** Identifies a request in the logs of the server. */
export interface TraceContext {
  traceId: string;
  spanId: string;
  /** Two hexadecimal digits. */
  flags: string;
}

const TRACED_PATHS = ["/session/", "/api/worker/"];
const EMPTY_ID = /^0+$/;

/** Whether a request gets trace headers. Only the services on the web page's own origin support them. */
export function isTraced(url: URL, pageOrigin: string | undefined): boolean {
  return url.origin === pageOrigin && TRACED_PATHS.some((path) => url.pathname.startsWith(path));
}

export function createTraceContext(): TraceContext {
  return { traceId: randomId(16), spanId: randomId(8), flags: "01" };
}

export function formatTraceParent({ traceId, spanId, flags }: TraceContext): string {
  return `00-${traceId}-${spanId}-${flags}`;
}

export function parseTraceParent(text: string): TraceContext | undefined {
  const [, traceId, spanId, flags] = /^00-([\da-f]{32})-([\da-f]{16})-([\da-f]{2})$/.exec(text.trim()) ?? [];
  if (!traceId || !spanId || !flags || EMPTY_ID.test(traceId) || EMPTY_ID.test(spanId)) return undefined;
  return { traceId, spanId, flags };
}

function randomId(length: number): string {
  const bytes = new Uint8Array(length);
  do crypto.getRandomValues(bytes);
  while (bytes.every((byte) => byte === 0));
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
}

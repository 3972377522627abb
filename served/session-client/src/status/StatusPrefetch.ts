import { devTraceStyled } from "@zorvy/signals";
import { sleep } from "@zorvy/utils";
import { NetworkError, RequestErrorCode } from "../errors/NetworkError.ts";
import { createSessionApiClient, sessionClientOptions } from "../requests/SessionApiClient.ts";
import { tokenExpiryMiddleware } from "../requests/tokenExpiryMiddleware.ts";
import type { SessionStatus } from "../routes/responses.ts";

/** The status request that an inline script of the web page has sent before this code was loaded. */
export interface PrefetchRecord {
  token: string;
  requestPath: string;
  /** When the request was sent, in milliseconds since the navigation. */
  startedAt: number;
  response: Promise<Response>;
  abort: () => void;
  /** The reason why no request was sent, or "error" if the script failed. */
  skipped?: string;
}

export interface PrefetchSession {
  readonly token: string;
  readonly tokenTtl: number | undefined;
  readonly requestPath: string | undefined;
}

/** Tells the user that the document is still being prepared. */
export interface OpeningNotice {
  /** Identifies the current attempt to open the document. */
  readonly opening: symbol | undefined;
  reportPending(opening: symbol | undefined): void;
}

declare global {
  var __zorvyStatusPrefetch: PrefetchRecord | undefined;
}

const SCRIPT_MARK = "data-zrv-status-prefetch";
const BUDGET = 5000;

type Miss = "not-executed" | "script-error" | "stale-params" | "timeout" | "aborted" | "bad-response" | "http-error";

/**
 * Consumes the status that an inline script of the web page has prefetched, so that the first poll needs no request.
 */
export class StatusPrefetch {
  readonly #session: PrefetchSession;
  readonly #notice: OpeningNotice;
  #pickupAttempted = false;

  constructor(session: PrefetchSession, notice: OpeningNotice) {
    this.#session = session;
    this.#notice = notice;
  }

  /** Returns the prefetched status once. Returns `undefined` if it has to be requested from the server. */
  async consume(signal: AbortSignal): Promise<SessionStatus | undefined> {
    if (this.#pickupAttempted) return undefined;
    this.#pickupAttempted = true;
    const record = globalThis.__zorvyStatusPrefetch;
    delete globalThis.__zorvyStatusPrefetch;
    if (!record) return hasScript() ? miss("not-executed") : undefined;
    if (record.skipped) return record.skipped === "error" ? miss("script-error") : undefined;
    if (!this.#isCurrent(record)) {
      record.abort();
      return miss("stale-params");
    }
    const { opening } = this.#notice;
    const status = await this.#receive(record, signal);
    if (typeof status === "string") return miss(status);
    if (status?.info) {
      devTraceStyled("statusPrefetch", "hit");
      return status;
    }
    if (status && !signal.aborted && this.#isCurrent(record)) this.#notice.reportPending(opening);
    return miss("empty-status");
  }

  async #receive(record: PrefetchRecord, signal: AbortSignal): Promise<SessionStatus | Miss | undefined> {
    const done = new AbortController();
    const budget = Math.max(BUDGET - (performance.now() - record.startedAt), 0);
    const giveUp = (reason: Miss) => {
      if (!done.signal.aborted) record.abort();
      return reason;
    };
    const limit = sleep(budget, AbortSignal.any([signal, done.signal])).then(
      () => giveUp("timeout"),
      () => giveUp("aborted"),
    );
    const answer = this.#read(record).catch((error): Miss => {
      const isAnswer = error instanceof NetworkError && error.status !== RequestErrorCode.eClient;
      return isAnswer ? "http-error" : "bad-response";
    });
    return Promise.race([answer, limit]).finally(() => done.abort());
  }

  #read({ token, requestPath, response }: PrefetchRecord): Promise<SessionStatus | undefined> {
    const client = createSessionApiClient(
      sessionClientOptions({
        tokenProvider: () => token,
        responseMiddlewares: [tokenExpiryMiddleware(() => this.#session.tokenTtl)],
        customFetch: () => response,
        // The prefetched response can't be requested again.
        retry: { limit: 0 },
        tracing: false,
      }),
    );
    return client.session.pollStatusSync(requestPath, { includeUsers: true });
  }

  #isCurrent({ token, requestPath }: PrefetchRecord): boolean {
    return token === this.#session.token && requestPath === this.#session.requestPath;
  }
}

function miss(reason: Miss | "empty-status"): undefined {
  devTraceStyled("statusPrefetch", `miss: ${reason}`);
}

function hasScript(): boolean {
  return typeof document !== "undefined" && document.querySelector(`script[${SCRIPT_MARK}]`) !== null;
}

import { devTraceStyled } from "@zorvy/signals";
import { sleep } from "@zorvy/utils";
import { NetworkError, RequestErrorCode } from "../errors/NetworkError.ts";
import { createSessionApiClient, sessionClientOptions } from "../requests/SessionApiClient.ts";
import { tokenExpiryMiddleware } from "../requests/tokenExpiryMiddleware.ts";
import type { SessionStatus } from "../routes/answers.ts";

/** What a script in the page leaves behind that has asked for the status before this code was there. */
export interface PrefetchRecord {
  token: string;
  requestPath: string;
  /** When it has asked, in milliseconds since the navigation. */
  startedAt: number;
  response: Promise<Response>;
  abort: () => void;
  /** Why it hasn't asked; "error" when it failed. */
  skipped?: string;
}

/** The session as the page knows it. */
export interface PrefetchSession {
  readonly token: string;
  readonly tokenTtl: number | undefined;
  readonly requestPath: string | undefined;
}

/** What tells the user that the document is still being prepared. */
export interface OpeningNotice {
  /** Stands for the attempt to open the document that is under way. */
  readonly opening: symbol | undefined;
  reportPending(opening: symbol | undefined): void;
}

declare global {
  var __zorvyStatusPrefetch: PrefetchRecord | undefined;
}

const SCRIPT_MARK = "data-zrv-status-prefetch";
const BUDGET = 5000;

type Miss = "not-executed" | "script-error" | "stale-params" | "timeout" | "aborted" | "bad-response" | "http-error";

/** Picks up the status that the page's own script has asked for, so that the first poll needs no request. */
export class StatusPrefetch {
  readonly #session: PrefetchSession;
  readonly #notice: OpeningNotice;
  #pickupAttempted = false;

  constructor(session: PrefetchSession, notice: OpeningNotice) {
    this.#session = session;
    this.#notice = notice;
  }

  /** The status, or `undefined` when the server has to be asked. It is there once. */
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
        // The one answer can't be asked for again.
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

import { logger } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import {
  type NetworkError,
  PersistentNetworkError,
  RequestErrorCode,
  TransientNetworkError,
} from "../errors/NetworkError.ts";
import { gzipJsonBody } from "../http/gzipJsonBody.ts";
import type { SendChannel, SendScheduler } from "../pacing/SendScheduler.ts";
import type { SessionApiClient } from "../requests/SessionApiClient.ts";
import type { RequestOptions } from "../requests/SessionRequest.ts";
import type { ExchangeBody, SessionsRequest, TimelineRequest, UpdatePayload } from "../routes/inputs.ts";
import type { BundleRecord } from "../routes/responses.ts";
import { validateBundleId } from "./validateBundleId.ts";

export interface ServerSession {
  readonly sessionId: string;
  readonly lastBundleId: number;
}

export interface TimelineEntry {
  readonly timeline: number;
  readonly reason: string;
  readonly bundleId: number;
}

/** The position at which the server has stored a transmission. */
export interface SendReceipt {
  readonly bundleId: number;
  readonly sessionId?: string;
}

export type LoadedBundle = BundleRecord & { id: number; bundle: unknown[] };

/** Larger bundles are sent compressed. */
const COMPRESSION_THRESHOLD = 4 * 1024 * 1024;
/** Browsers complete requests of closed web pages only up to 64 KB. This leaves space for a message to other users. */
const KEEPALIVE_LIMIT = 48 * 1024;
/** A larger message would delay the bundle that it is sent with. */
const RELAY_LIMIT = 16 * 1024;
const IDS_PER_REQUEST = 250;

/** An exchange reports the result in the body of its response. An update has these statuses. */
const STATUS_OF_EXCHANGE: Readonly<Record<string, number>> = {
  SUCCEEDED: 200,
  SKIPPED: 200,
  CONFLICT: RequestErrorCode.e409,
  ILLEGAL_CHARACTERS: RequestErrorCode.e400,
  FORBIDDEN: RequestErrorCode.e403,
  READ_ONLY: RequestErrorCode.e403,
};

/** The requests that `SyncClient` needs. */
export type SyncRequester = Pick<SessionRequester, "getSessions" | "getTimelineHistory" | "bundles" | "send">;

/** Loads and sends the bundles of a document, within the server's rate limits. */
export class SessionRequester {
  readonly #client: SessionApiClient["session"];
  readonly #getRequestPath: () => string;
  readonly #scheduler: SendScheduler | undefined;
  readonly #getSessionId: (() => string | undefined) | undefined;

  constructor(
    client: SessionApiClient,
    getRequestPath: () => string,
    scheduler?: SendScheduler,
    getSessionId?: () => string | undefined,
  ) {
    this.#client = client.session;
    this.#getRequestPath = getRequestPath;
    this.#scheduler = scheduler;
    this.#getSessionId = getSessionId;
  }

  /** Returns all sessions of the document from the starting one, page by page. */
  async getSessions(request: SessionsRequest): Promise<ServerSession[]> {
    const sessions: ServerSession[] = [];
    for (let next = request; ; ) {
      const answer = await this.#warn("Failed to load sessions", this.#client.getSessions(this.#path, next));
      const page = assertReceived(answer).sessions;
      sessions.push(...page);
      if (page.length < request.count) return sessions;
      next = { ...request, includeStartingSession: false, startingSessionId: page.at(-1)!.sessionId };
    }
  }

  async getTimelineHistory(request: TimelineRequest): Promise<TimelineEntry[]> {
    return assertReceived(await this.#client.getTimelineHistory(this.#path, request));
  }

  /**
   * Returns one page of a session's bundles. Always sends `sessionId`, because the server may have started another
   * session.
   */
  async bundles(sessionId: string, startingBundleId: number, count: number): Promise<LoadedBundle[]> {
    const request = { sessionId, startingBundleId, count };
    const answer = await this.#warn("Failed get bundles", this.#client.getBundles(this.#path, request));
    return this.#complete(assertReceived(answer).bundles, sessionId);
  }

  /** Returns bundles of any session. The server accepts a `sessionId` only if it isn't the current one. */
  async bundlesByIds(sessionId: string, ids: readonly number[]): Promise<LoadedBundle[]> {
    const other = sessionId === this.#getSessionId?.() ? undefined : { sessionId };
    const bundles: LoadedBundle[] = [];
    for (let start = 0; start < ids.length; start += IDS_PER_REQUEST) {
      const request = { bundleIds: ids.slice(start, start + IDS_PER_REQUEST), ...other };
      const answer = await this.#warn("Failed get bundles by ids", this.#client.getBundlesByIds(this.#path, request));
      bundles.push(...(await this.#complete(assertReceived(answer).bundles, sessionId)));
    }
    return bundles;
  }

  /**
   * Sends a bundle, either with the number that it must get or without one, so that the server numbers it. `message` is
   * sent to the other users in the same request if possible. It is lost if that fails, or if it is too large.
   */
  async send(payload: UpdatePayload, message?: object): Promise<SendReceipt> {
    await this.#scheduler?.acquire("update");
    return assertReceived(await this.#observe("update", this.#sendNow(payload, message)));
  }

  isRelayOverLimit(message: object): boolean {
    return new Blob([JSON.stringify(message)]).size > RELAY_LIMIT;
  }

  async #sendNow(payload: UpdatePayload, message: object | undefined): Promise<SendReceipt | undefined> {
    const isNumbered = payload.bundleId !== undefined;
    const { update, updateCompressed, updateNonConflict, updateNonConflictCompressed } = this.#client;
    const { size } = new Blob([JSON.stringify(payload)]);
    if (size <= COMPRESSION_THRESHOLD) {
      const options = { keepalive: size <= KEEPALIVE_LIMIT };
      if (message && !this.isRelayOverLimit(message))
        return this.#exchange({ bundle: payload, relay: { message } }, options);
      return (isNumbered ? update : updateNonConflict)(this.#path, payload, options);
    }
    const form = await compressedForm(payload);
    return (isNumbered ? updateCompressed : updateNonConflictCompressed)(this.#path, form);
  }

  async #exchange(body: ExchangeBody, options: RequestOptions<undefined>): Promise<SendReceipt | undefined> {
    const isNumbered = body.bundle.bundleId !== undefined;
    const { exchange, exchangeNonConflict } = this.#client;
    const answer = await (isNumbered ? exchange : exchangeNonConflict)(this.#path, body, options);
    if (!answer) return undefined;
    const { update, bundleId, sessionId } = answer;
    const status = STATUS_OF_EXCHANGE[update];
    if (!status) throw new PersistentNetworkError(`Unknown exchange error ${update}`);
    if (status === RequestErrorCode.e409) throw new TransientNetworkError(update, { status });
    if (status !== 200) throw new PersistentNetworkError(update, { status, body: { reason: update } });
    return bundleId === undefined ? undefined : { bundleId, sessionId };
  }

  async #complete(records: readonly BundleRecord[], sessionId: string): Promise<LoadedBundle[]> {
    const bundles: LoadedBundle[] = [];
    for (const record of records) {
      const { id: bundleId, compressed } = record;
      const isComplete = !compressed || record.bundle;
      const full = isComplete ? record : await this.#client.getCompressedBundle(this.#path, { sessionId, bundleId });
      if (!full?.bundle) throw new VError("A bundle has no edits");
      bundles.push({ ...record, id: validateBundleId(bundleId, "bundles response"), bundle: full.bundle });
    }
    return bundles;
  }

  async #observe<Answer>(channel: SendChannel, request: Promise<Answer>): Promise<Answer> {
    try {
      const answer = await request;
      this.#scheduler?.reportSuccess(channel);
      return answer;
    } catch (error) {
      if ((error as NetworkError).status === RequestErrorCode.e429) this.#scheduler?.reportRateLimited(channel);
      throw error;
    }
  }

  async #warn<Answer>(message: string, request: Promise<Answer>): Promise<Answer> {
    try {
      return await request;
    } catch (error) {
      logger.warn(message, "network", { error });
      throw error;
    }
  }

  get #path(): string {
    return this.#getRequestPath();
  }
}

/** Throws if the response is missing or malformed. */
function assertReceived<Answer>(answer: Answer | undefined): Answer {
  if (answer === undefined) throw new VError("The server's answer is empty");
  return answer;
}

async function compressedForm({ bundle, rangeBundles, ...fields }: UpdatePayload): Promise<FormData> {
  const form = new FormData();
  form.set("bundle", await gzipJsonBody(bundle), "bundle.gz");
  const ranges = Object.entries(rangeBundles ?? {});
  for (const [index, [, edits]] of ranges.entries()) {
    form.set(`rangeBundle${index}`, await gzipJsonBody(edits), `rangeBundle${index}.gz`);
  }
  const compressedRanges = ranges.length ? ranges.map(([range]) => range) : null;
  form.set("data", JSON.stringify({ ...fields, compressedRanges, ...(ranges.length && { rangeBundles: null }) }));
  return form;
}

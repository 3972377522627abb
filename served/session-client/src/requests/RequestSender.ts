/*
 * Turns a described call into an HTTP exchange and settles with its data or an error. `send` runs
 * `#attempt`, and runs it a second time if access could be renewed after a 401. An attempt joins
 * the abort signals, lets `#fetch` wait and repeat while the server asks for it, and hands a
 * successful response to `#read` for parsing and validation. Whatever is thrown during that
 * exchange, including a refused `Response` itself, ends up in `toNetworkError`, which picks the
 * error class.
 */
import { logger } from "@zorvy/signals";
import { sleep } from "@zorvy/utils";
import * as v from "valibot";
import { classifyErrorResponse } from "../errors/classifyErrorResponse.ts";
import {
  AbortError,
  NetworkError,
  PersistentNetworkError,
  RequestErrorCode,
  TransientNetworkError,
} from "../errors/NetworkError.ts";
import { parseJsonResponse } from "../http/parseJsonResponse.ts";
import { defaultRetryOptions, type RetryOptions, retryDelayFor } from "../http/retryDelay.ts";
import { createTraceContext, formatTraceParent, isTraced, type TraceContext } from "../http/TraceContext.ts";
import { requestUrl } from "./requestUrl.ts";
import type { SessionRequest } from "./SessionRequest.ts";
import type { ResponseMiddleware } from "./tokenExpiryMiddleware.ts";

export interface SessionClientOptions {
  baseUrl: string;
  /**
   * Called for each attempt, so the repeat after `renewAccess` can carry the new token. An empty
   * token adds no header.
   */
  tokenProvider?: () => string | undefined;
  /** Additional headers for all requests. */
  headersProvider?: () => Readonly<Record<string, string>>;
  /** Returns a signal that aborts all requests. Called for each request, so that an aborted signal can be replaced. */
  globalSignal?: () => AbortSignal | undefined;
  /** Applied to each response, in this order. */
  responseMiddlewares?: readonly ResponseMiddleware[];
  customFetch?: typeof fetch;
  /** Whether requests get trace headers. The default is `true`. */
  tracing?: boolean;
  /**
   * Merged over the defaults. `limit` counts repeats, so a limit of 2 allows three requests.
   */
  retry?: Partial<RetryOptions>;
  /** Renews the access token after the server has rejected it. The request is then repeated once. */
  renewAccess?: () => Promise<void>;
}

/**
 * Sends all requests: adds the token, waits when the server asks for it, and converts all failures to `NetworkError`.
 */
export class RequestSender {
  readonly #options: SessionClientOptions;
  readonly #retry: RetryOptions;

  constructor(options: SessionClientOptions) {
    this.#options = options;
    this.#retry = { ...defaultRetryOptions, ...options.retry };
  }

  /**
   * The second attempt runs outside the `try`, so another 401 goes to the caller and can't start a
   * loop. If `renewAccess` rejects, the caller gets that error instead of the 401.
   */
  async send(request: SessionRequest): Promise<unknown> {
    const { renewAccess } = this.#options;
    if (!renewAccess) return this.#attempt(request);
    try {
      // Without `await`, a rejection would bypass the `catch` below.
      return await this.#attempt(request);
    } catch (error) {
      // The class matters too: a 401 that is classified as persistent is not worth a renewal.
      if (!(error instanceof TransientNetworkError) || error.status !== RequestErrorCode.e401) throw error;
      await renewAccess();
      return this.#attempt(request);
    }
  }

  async #attempt(request: SessionRequest): Promise<unknown> {
    const signals = [request.signal, this.#options.globalSignal?.()].filter((signal) => signal !== undefined);
    // `AbortSignal.any` aborts with the reason of whichever signal aborts first, and that reason
    // becomes the `cause` of the `AbortError`.
    const signal = signals.length > 1 ? AbortSignal.any(signals) : signals[0];
    const url = requestUrl(request, this.#options.baseUrl);
    const trace =
      this.#options.tracing !== false && isTraced(url, globalThis.location?.origin) ? createTraceContext() : undefined;
    try {
      // Keeps an already aborted call from being sent, even if `customFetch` ignores signals.
      signal?.throwIfAborted();
      const response = await this.#fetch(url, this.#describe(request, signal, trace), signal);
      if (!response.ok) throw response;
      return await this.#read(request, response, trace);
    } catch (failure) {
      throw await toNetworkError(failure, signal, trace);
    }
  }

  #describe(
    { method, type, body, keepalive }: SessionRequest,
    signal?: AbortSignal,
    trace?: TraceContext,
  ): RequestInit {
    // The provided headers come first, so the token and the trace replace headers of the same
    // name.
    const headers = new Headers(this.#options.headersProvider?.());
    const token = this.#options.tokenProvider?.();
    if (token) headers.set("authorization", `Bearer ${token}`);
    if (trace) headers.set("traceparent", formatTraceParent(trace));
    // The content type isn't set for a form, because `fetch` has to add the multipart boundary
    // itself.
    if (type !== "application/json") return { method, headers, signal, body: body as FormData | undefined };
    headers.set("content-type", type);
    return { method, headers, signal, keepalive, body: JSON.stringify(body) };
  }

  async #fetch(url: URL, init: RequestInit, signal?: AbortSignal): Promise<Response> {
    const { customFetch = fetch, responseMiddlewares = [] } = this.#options;
    for (let repeats = 0; ; repeats++) {
      let response = await customFetch(url, init);
      // Compared with `undefined` below, because a delay of 0 also means a repeat.
      const delay = repeats < this.#retry.limit ? retryDelayFor(response, this.#retry) : undefined;
      if (delay === undefined) {
        // Middlewares only see the final response, not the refused ones that were repeated. Each
        // gets the result of the one before.
        for (const check of responseMiddlewares) response = await check(response);
        return response;
      }
      void response.body?.cancel();
      // Passing the signal lets an abort end the wait early.
      await sleep(delay, signal);
    }
  }

  async #read({ format, schema, route }: SessionRequest, response: Response, traceContext?: TraceContext) {
    if (format === "raw") return response;
    if (format === "blob") return response.blob();
    const value = await parseJsonResponse(response);
    // An empty or unparsable answer yields `undefined` and skips the schema.
    if (!schema || value === undefined) return value;
    const { success, output, issues } = v.safeParse(schema, value);
    if (success) return output;
    // Only the paths of the mismatches are logged, such as `bundles.0.bundle`, because the values
    // may be content of the document.
    const places = issues.map((issue) => v.getDotPath(issue) ?? "");
    logger.error("Unexpected answer from the session's server", "network", { additional: { route, places } });
    throw new PersistentNetworkError("Unexpected answer", { traceContext });
  }
}

async function toNetworkError(failure: unknown, signal?: AbortSignal, traceContext?: TraceContext) {
  // Has to come first: `fetch` rejects with the abort reason, which can be any value and would
  // otherwise pass for a lost connection.
  if (signal?.aborted) return new AbortError("Request aborted", { cause: signal.reason, traceContext });
  if (failure instanceof Response) return classifyErrorResponse(failure, traceContext);
  if (failure instanceof NetworkError) return failure;
  // Without a response, the network is down or the connection was lost.
  return new TransientNetworkError("No answer", { cause: failure, traceContext });
}

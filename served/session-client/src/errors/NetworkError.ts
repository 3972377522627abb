import { VError } from "@zorvy/utils";
import { parseJsonResponse } from "../http/parseJsonResponse.ts";
import { parseTraceParent, type TraceContext } from "../http/TraceContext.ts";

/**
 * The statuses that callers distinguish. 498, 499 and 1000 are never sent by a server and represent failures of the
 * client.
 */
export const RequestErrorCode = {
  /** The request was aborted, or there was no readable response. */
  eClient: 499,
  eUnknownStowly: 498,
  /** The push socket failed. */
  eWsClient: 1000,
  e400: 400,
  e401: 401,
  e402: 402,
  e403: 403,
  e404: 404,
  e409: 409,
  e413: 413,
  e415: 415,
  e423: 423,
  e429: 429,
  e504: 504,
} as const;

export interface NetworkErrorOptions {
  status?: number;
  /** The body of the response, if it could be read. */
  body?: unknown;
  traceContext?: TraceContext;
  cause?: unknown;
  additional?: Record<string, unknown>;
}

type NetworkErrorClass<T> = new (message: string, options?: NetworkErrorOptions) => T;

/** A failed request to the session's server. The subclass tells whether a retry makes sense. */
export class NetworkError extends VError {
  override name = "NetworkError";
  readonly status: number;
  readonly body: unknown;
  readonly traceContext: TraceContext | undefined;

  constructor(message: string, options: NetworkErrorOptions = {}) {
    const { status = RequestErrorCode.eClient, body, traceContext, cause, additional } = options;
    super(message, { additional: { ...additional, status, body }, ...(cause !== undefined && { cause }) });
    this.status = status;
    this.body = body;
    this.traceContext = traceContext;
  }

  /** `traceContext` is that of the request. Without it, the one in the response's headers is used. */
  static async fromResponse(response: Response, traceContext?: TraceContext): Promise<NetworkError> {
    traceContext ??= parseTraceParent(response.headers.get("traceparent") ?? "");
    // The connection may break while the body is read. The status is enough then.
    const body = await parseJsonResponse(response).catch(() => undefined);
    return new NetworkError(response.statusText, { status: response.status, body, traceContext });
  }

  /** Converts an error to this class. */
  static fromError<T>(this: NetworkErrorClass<T>, error: NetworkError): T {
    const { message, status, body, traceContext, cause } = error;
    return new this(message, { status, body, traceContext, cause });
  }
}

/** A retry may succeed. */
export class TransientNetworkError extends NetworkError {}

/** The server rejected the request, but a retry may succeed. */
export class ClientNetworkError extends TransientNetworkError {}

/** A retry would fail as well. */
export class PersistentNetworkError extends NetworkError {}

/** The client has aborted the request. */
export class AbortError extends PersistentNetworkError {
  override name = "AbortError";

  constructor(message: string, options: NetworkErrorOptions = {}) {
    super(message, { ...options, status: RequestErrorCode.eClient });
  }
}

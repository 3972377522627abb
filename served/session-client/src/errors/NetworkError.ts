import { VError } from "@zorvy/utils";
import { parseJsonResponse } from "../http/parseJsonResponse.ts";
import { parseTraceParent, type TraceContext } from "../http/TraceContext.ts";

/** The statuses that callers tell apart. Those that no server sends stand for failures on this side. */
export const RequestErrorCode = {
  /** The request was given up, got no answer, or got one that can't be read. */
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
  /** What the server said about the failure, where that could be read. */
  body?: unknown;
  traceContext?: TraceContext;
  cause?: unknown;
  additional?: Record<string, unknown>;
}

type NetworkErrorClass<T> = new (message: string, options?: NetworkErrorOptions) => T;

/** A request to the session's server that failed. Its class says whether another attempt is worth it. */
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

  /** `traceContext` is that of the request; without it the server may have named its own. */
  static async fromResponse(response: Response, traceContext?: TraceContext): Promise<NetworkError> {
    traceContext ??= parseTraceParent(response.headers.get("traceparent") ?? "");
    // The status tells enough when the connection breaks off within the answer.
    const body = await parseJsonResponse(response).catch(() => undefined);
    return new NetworkError(response.statusText, { status: response.status, body, traceContext });
  }

  /** Makes a failure one of this class. */
  static fromError<T>(this: NetworkErrorClass<T>, error: NetworkError): T {
    const { message, status, body, traceContext, cause } = error;
    return new this(message, { status, body, traceContext, cause });
  }
}

/** A failure that another attempt may get over. */
export class TransientNetworkError extends NetworkError {}

/** The server found a fault with the request itself, one that may have passed by the next attempt. */
export class ClientNetworkError extends TransientNetworkError {}

/** A failure that another attempt will not cure. */
export class PersistentNetworkError extends NetworkError {}

/** The request was given up on this side. */
export class AbortError extends PersistentNetworkError {
  override name = "AbortError";

  constructor(message: string, options: NetworkErrorOptions = {}) {
    super(message, { ...options, status: RequestErrorCode.eClient });
  }
}

/*
 * Reads a failed response into a general `NetworkError`, then converts that to the subclass its
 * status selects, so that callers can tell by the class how to treat the failure.
 */
import type { TraceContext } from "../http/TraceContext.ts";
import {
  ClientNetworkError,
  NetworkError,
  PersistentNetworkError,
  RequestErrorCode,
  TransientNetworkError,
} from "./NetworkError.ts";

const { eClient, e401, e403, e404, e409, e423 } = RequestErrorCode;

/** Returns the error for a failed response. */
export async function classifyErrorResponse(response: Response, traceContext?: TraceContext): Promise<NetworkError> {
  const error = await NetworkError.fromResponse(response, traceContext);
  return classOf(error).fromError(error);
}

function classOf({ status, body }: NetworkError) {
  switch (status) {
    case eClient:
    case e403:
    case e404:
    case e423:
      return PersistentNetworkError;
    case e401:
    case e409:
      // Only the exact value `true` makes these two persistent; with a missing body or flag, or
      // `persistentError: false`, the error is transient.
      return isPersistent(body) ? PersistentNetworkError : TransientNetworkError;
    default:
      return status >= 500 ? TransientNetworkError : ClientNetworkError;
  }
}

function isPersistent(body: unknown): boolean {
  return (body as { persistentError?: unknown } | null | undefined)?.persistentError === true;
}

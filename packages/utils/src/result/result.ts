import { VError } from "../errors/VError.ts";

export type Success<T> = { payload: T; ok: true };
export type Failure<E> = { error: E; ok: false };

/**
 * The result of an operation that can fail in expected ways. Results are plain data, so they can be sent between
 * processes. Exceptions are only for programming errors.
 */
export type Result<T, E = unknown> = Success<T> | Failure<E>;

/** Returns a success with its value, if any. */
export function ok(): Success<undefined>;
export function ok<T>(payload: T): Success<T>;
export function ok(payload?: unknown): Success<unknown> {
  return { payload, ok: true };
}

export function err<E>(error: E): Failure<E> {
  return { error, ok: false };
}

/** Converts the outcome of a promise to a result. Never rejects. */
export function toResult<T, E = unknown>(promise: PromiseLike<T>): Promise<Result<T, E>> {
  return Promise.resolve(promise).then<Success<T>, Failure<E>>(ok, err);
}

/** Returns the value of a success. Throws the error that `makeError` creates for a failure. */
export function unwrap<T, E>(result: Result<T, E>, makeError: (error: E) => unknown = cannotUnwrap): T {
  if (result.ok) return result.payload;
  throw makeError(result.error);
}

function cannotUnwrap(error: unknown): VError {
  return new VError("Cannot unwrap the value", { additional: { err: error } });
}

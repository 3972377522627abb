import { VError } from "../errors/VError.ts";

export type Success<T> = { payload: T; ok: true };
export type Failure<E> = { error: E; ok: false };

/**
 * What an operation returns when it can fail in expected ways. Results are plain data, so they travel unchanged between
 * processes; exceptions are left for programming errors.
 */
export type Result<T, E = unknown> = Success<T> | Failure<E>;

/** A success with its value, or with none where there is nothing to return. */
export function ok(): Success<undefined>;
export function ok<T>(payload: T): Success<T>;
export function ok(payload?: unknown): Success<unknown> {
  return { payload, ok: true };
}

/** A failure with what went wrong. */
export function err<E>(error: E): Failure<E> {
  return { error, ok: false };
}

/** Settles as a success or failure record and never rejects. */
export function toResult<T, E = unknown>(promise: PromiseLike<T>): Promise<Result<T, E>> {
  return Promise.resolve(promise).then<Success<T>, Failure<E>>(ok, err);
}

/** The value of a success. A failure is thrown, as the error that `makeError` makes of it. */
export function unwrap<T, E>(result: Result<T, E>, makeError: (error: E) => unknown = cannotUnwrap): T {
  if (result.ok) return result.payload;
  throw makeError(result.error);
}

function cannotUnwrap(error: unknown): VError {
  return new VError("Cannot unwrap the value", { additional: { err: error } });
}

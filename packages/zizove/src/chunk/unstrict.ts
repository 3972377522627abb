import { logger } from "@zorvy/signals";
import { toError } from "@zorvy/utils";

type ErrorClass = abstract new (...args: any[]) => unknown;

/** The result of a task, or the error that ended it. */
export type TaskOutcome<T> =
  { readonly result: T; readonly error: undefined } | { readonly result: undefined; readonly error: unknown };

/**
 * Runs a task whose failure isn't fatal, and returns its outcome. Errors of classes other than `errorClasses` are still
 * thrown.
 */
export function* unstrict<Step, Result>(
  begin: () => Generator<Step, Result>,
  errorClasses?: ErrorClass | readonly ErrorClass[],
  warning?: string,
): Generator<TaskOutcome<Step>, TaskOutcome<Result>> {
  const task = begin();
  try {
    for (;;) {
      const { done, value } = task.next();
      if (done) return { result: value, error: undefined };
      yield { result: value, error: undefined };
    }
  } catch (error) {
    const classes = errorClasses && [errorClasses].flat();
    if (classes && !classes.some((Class) => error instanceof Class)) throw toError(error);
    if (warning) logger.warn(warning, "common");
    return { result: undefined, error };
  }
}

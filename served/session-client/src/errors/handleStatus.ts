import type { NetworkError } from "./NetworkError.ts";

/** Returns an error handler for a single status. Rethrows all other errors. */
export function handleStatus<T>(status: number, handler: (error: NetworkError) => T): (error: unknown) => T {
  return (error) => {
    if ((error as NetworkError | undefined)?.status !== status) throw error;
    return handler(error as NetworkError);
  };
}

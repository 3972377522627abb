import type { NetworkError } from "./NetworkError.ts";

/** Makes a failure handler for one status; every other failure goes on to the caller. */
export function catchStatus<T>(status: number, handler: (error: NetworkError) => T): (error: unknown) => T {
  return (error) => {
    if ((error as NetworkError | undefined)?.status !== status) throw error;
    return handler(error as NetworkError);
  };
}

/**
 * One end of a two-way message connection between processes.
 *
 * Messages arrive in order, as copies: plain objects, arrays, numbers, strings and byte arrays. Messages that arrive
 * before `start` are queued.
 */
export interface Port {
  /** Throws if the port is closed. Buffers in `transfer` may be empty afterwards, as they don't have to be copied. */
  postMessage(message: unknown, transfer?: ArrayBuffer[]): void;
  start(): void;
  /** Closes the connection. "close" is only fired at the other end. */
  close(): void;
  /** Returns the function that unsubscribes the listener. "close" is fired once, after the last message. */
  on(event: "message", listener: (message: unknown) => void): () => void;
  on(event: "close", listener: () => void): () => void;
}

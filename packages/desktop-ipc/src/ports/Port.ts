/**
 * One end of a two-way message connection between processes.
 *
 * Messages arrive in the order in which they were posted, as copies: plain objects, lists, numbers, texts and byte
 * arrays. Nothing is delivered before `start`; what comes earlier waits.
 */
export interface Port {
  /** Throws once this port is closed. Buffers in `transfer` may be empty afterwards, as they needn't be copied. */
  postMessage(message: unknown, transfer?: ArrayBuffer[]): void;
  start(): void;
  /** Ends the connection; the other end hears "close", this one doesn't. */
  close(): void;
  /** Returns the function that ends the subscription. "close" comes once, after the last message. */
  on(event: "message", listener: (message: unknown) => void): () => void;
  on(event: "close", listener: () => void): () => void;
}

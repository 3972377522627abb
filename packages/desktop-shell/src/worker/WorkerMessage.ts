/** A message between the main process and a worker. The socket of a port is sent together with it. */
export interface WorkerMessage {
  value: unknown;
  /** The encoded messages that are queued in the port, or `undefined` without a port. */
  waiting?: Uint8Array[];
}

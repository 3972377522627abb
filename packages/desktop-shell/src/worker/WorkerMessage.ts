/** How a message crosses between the main process and a worker. The socket of a port travels next to it. */
export interface WorkerMessage {
  value: unknown;
  /** The encoded messages that wait in the port, or `undefined` without a port. */
  waiting?: Uint8Array[];
}

import type { PortRequest } from "../ports/SocketPort.ts";

/** How a message crosses between the main process and a worker. The socket of the port travels beside it. */
export interface WorkerMessage {
  value: unknown;
  port?: PortRequest;
}

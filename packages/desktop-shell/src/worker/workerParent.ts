import type { Socket } from "node:net";
import type { Port } from "@zorvy/desktop-ipc";
import { SocketPort } from "../ports/SocketPort.ts";
import type { WorkerMessage } from "./WorkerMessage.ts";

export interface ParentEvents {
  message: [message: { data: unknown; ports: Port[] }];
  /** The main process has closed the connection. */
  disconnect: [];
}

/** The main process, as seen by a worker. */
export interface WorkerParent {
  /** Returns the function that unsubscribes the listener. */
  on<Name extends keyof ParentEvents>(name: Name, listener: (...args: ParentEvents[Name]) => void): () => void;
  postMessage(message: unknown): void;
}

/** The parent of a worker in a separate process. */
export const workerParent: WorkerParent = {
  on(name, listener: (...args: any[]) => void) {
    const receive = ({ value, waiting }: WorkerMessage, socket?: Socket) => {
      // The page may have closed while its socket was being sent.
      const ports = waiting && socket ? [new SocketPort(socket, waiting)] : [];
      listener({ data: value, ports });
    };
    const hear = name === "message" ? receive : listener;
    process.on(name as string, hear);
    return () => process.off(name as string, hear);
  },

  postMessage(message) {
    // Ignores failures, so that a worker can finish writing after the main process has ended.
    process.send?.(message, undefined, undefined, () => {});
  },
};

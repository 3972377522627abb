import type { Socket } from "node:net";
import type { Port } from "@zorvy/desktop-ipc";
import { SocketPort } from "../ports/SocketPort.ts";
import type { WorkerMessage } from "./WorkerMessage.ts";

export interface ParentEvents {
  message: [message: { data: unknown; ports: Port[] }];
  /** No more messages will come. */
  disconnect: [];
}

/** The main process, as a worker sees it. */
export interface WorkerParent {
  /** Returns the function that ends the subscription. */
  on<Name extends keyof ParentEvents>(name: Name, listener: (...args: ParentEvents[Name]) => void): () => void;
  postMessage(message: unknown): void;
}

/** The parent of a worker that has a process of its own. */
export const parent: WorkerParent = {
  on(name, listener: (...args: any[]) => void) {
    const receive = ({ value, waiting }: WorkerMessage, socket?: Socket) => {
      // The page may have gone while its socket was on the way.
      const ports = waiting && socket ? [new SocketPort(socket, waiting)] : [];
      listener({ data: value, ports });
    };
    const hear = name === "message" ? receive : listener;
    process.on(name as string, hear);
    return () => process.off(name as string, hear);
  },

  postMessage(message) {
    // A worker that has still something to write goes on when nobody hears of it any longer.
    process.send?.(message, undefined, undefined, () => {});
  },
};

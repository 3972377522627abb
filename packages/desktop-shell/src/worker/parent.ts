import type { Socket } from "node:net";
import type { Port } from "@zorvy/desktop-ipc";
import { SocketPort } from "../ports/SocketPort.ts";
import type { WorkerMessage } from "./WorkerMessage.ts";

/** The main process, as a worker sees it. */
export const parent = {
  /** Returns the function that ends the subscription. */
  on(_event: "message", listener: (message: { data: unknown; ports: Port[] }) => void): () => void {
    const receive = ({ value, port }: WorkerMessage, socket?: Socket) => {
      // The page may have gone while its socket was on the way.
      const ports = port && socket ? [new SocketPort(socket, port)] : [];
      listener({ data: value, ports });
    };
    process.on("message", receive as NodeJS.MessageListener);
    return () => process.off("message", receive as NodeJS.MessageListener);
  },

  postMessage(message: unknown): void {
    process.send?.(message);
  },
};

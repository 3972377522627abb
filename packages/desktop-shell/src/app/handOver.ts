import { connect, createServer, type Socket } from "node:net";
import type { Holder } from "./InstanceLock.ts";

/** What a later start of the application passes to the one that runs. */
export interface LaterStart {
  /** Its arguments, without the program itself. */
  commandLine: string[];
  workingFolder: string;
}

const LONGEST_MESSAGE = 1024 * 1024;

/**
 * Hears of later starts, as the holder of the instance lock. Each waits until `onStart` has settled, and takes the lock
 * itself when it is let go before that. Returns the function that lets go.
 */
export function receiveLaterStarts(
  { address, secret }: Holder,
  onStart: (start: LaterStart) => Promise<void>,
): () => void {
  const sockets = new Set<Socket>();
  const server = createServer({ allowHalfOpen: true }, (socket) => {
    sockets.add(socket);
    socket.on("close", () => sockets.delete(socket));
    let text = "";
    socket.setEncoding("utf8");
    socket.on("error", () => {});
    socket.on("data", (chunk) => {
      text += chunk;
      if (text.length > LONGEST_MESSAGE) socket.destroy();
    });
    socket.on("end", async () => {
      const start = readLaterStart(text, secret);
      if (start) await onStart(start);
      socket.end(start ? "ok" : "");
    });
  });
  // Without the socket later starts go unheard, and the application works all the same.
  server.on("error", () => {});
  server.listen(address).unref();
  return () => {
    server.close();
    for (const socket of sockets) socket.destroy();
  };
}

function readLaterStart(text: string, secret: string): LaterStart | undefined {
  try {
    const message = JSON.parse(text);
    return message.secret === secret ? message.start : undefined;
  } catch {
    return undefined;
  }
}

/** Passes a start on to the instance that runs. Returns whether it has heard. */
export function handOver({ address, secret }: Holder, start: LaterStart): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(address);
    socket.on("connect", () => socket.end(JSON.stringify({ secret, start })));
    socket.on("data", () => resolve(true));
    socket.on("error", () => resolve(false));
    socket.on("close", () => resolve(false));
  });
}

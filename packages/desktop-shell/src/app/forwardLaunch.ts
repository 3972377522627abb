import { connect, createServer, type Socket } from "node:net";
import type { LockHolder } from "./InstanceLock.ts";

/** A second launch of the application, which is passed to the running instance. */
export interface SecondLaunch {
  /** Its arguments, without the program itself. */
  commandLine: string[];
  workingFolder: string;
}

const MAX_MESSAGE_LENGTH = 1024 * 1024;

/**
 * Receives second launches as the holder of the instance lock. Each launch waits until `onStart` has settled. If the
 * lock is released before, the launch takes it itself. Returns the function that stops receiving.
 */
export function receiveSecondLaunches(
  { address, secret }: LockHolder,
  onStart: (start: SecondLaunch) => Promise<void>,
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
      if (text.length > MAX_MESSAGE_LENGTH) socket.destroy();
    });
    socket.on("end", async () => {
      const start = readLaterStart(text, secret);
      if (start) await onStart(start);
      socket.end(start ? "ok" : "");
    });
  });
  // Without the socket, second launches aren't received, but the application works nevertheless.
  server.on("error", () => {});
  server.listen(address).unref();
  return () => {
    server.close();
    for (const socket of sockets) socket.destroy();
  };
}

function readLaterStart(text: string, secret: string): SecondLaunch | undefined {
  try {
    const message = JSON.parse(text);
    return message.secret === secret ? message.start : undefined;
  } catch {
    return undefined;
  }
}

/** Forwards this launch to the running instance. Returns whether it was acknowledged. */
export function forwardLaunch({ address, secret }: LockHolder, start: SecondLaunch): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(address);
    socket.on("connect", () => socket.end(JSON.stringify({ secret, start })));
    socket.on("data", () => resolve(true));
    socket.on("error", () => resolve(false));
    socket.on("close", () => resolve(false));
  });
}

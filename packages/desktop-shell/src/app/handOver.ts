import { connect, createServer, type Server } from "node:net";
import { setTimeout as delay } from "node:timers/promises";
import type { Holder } from "./InstanceLock.ts";

/** What a later start of the application passes to the one that runs. */
export interface LaterStart {
  /** Its arguments, without the program itself. */
  commandLine: string[];
  workingFolder: string;
}

/** The running instance may still be busy with its own start. */
const ATTEMPTS = 50;
const PAUSE_MS = 100;
const LONGEST_MESSAGE = 1024 * 1024;

/** Hears of later starts, as the holder of the instance lock. */
export function receiveLaterStarts({ address, secret }: Holder, onStart: (start: LaterStart) => void): Server {
  const server = createServer({ allowHalfOpen: true }, (socket) => {
    let text = "";
    socket.setEncoding("utf8");
    socket.on("error", () => {});
    socket.on("data", (chunk) => {
      text += chunk;
      if (text.length > LONGEST_MESSAGE) socket.destroy();
    });
    socket.on("end", () => {
      const start = readLaterStart(text, secret);
      socket.end(start ? "ok" : "");
      if (start) onStart(start);
    });
  });
  // Without the socket later starts go unheard, and the application works all the same.
  server.on("error", () => {});
  server.listen(address).unref();
  return server;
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
export async function handOver({ address, secret }: Holder, start: LaterStart): Promise<boolean> {
  for (let attempt = 0; attempt < ATTEMPTS; attempt++) {
    const hasHeard = await new Promise<boolean>((resolve) => {
      const socket = connect(address);
      socket.on("connect", () => socket.end(JSON.stringify({ secret, start })));
      socket.on("data", () => resolve(true));
      socket.on("error", () => resolve(false));
      socket.on("close", () => resolve(false));
    });
    if (hasHeard) return true;
    await delay(PAUSE_MS);
  }
  return false;
}

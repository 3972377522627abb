import { once } from "node:events";
import { chmod, mkdtemp, rm } from "node:fs/promises";
import { createServer, type Server, type Socket } from "node:net";
import { join } from "node:path";
import {
  HEALTH_FOLDER,
  HEALTH_SOCKET,
  type HealthAcknowledgement,
  type HealthResponse,
  MAX_ACKNOWLEDGEMENT_BYTES,
  readHealthAcknowledgement,
} from "@zorvy/updater";

/** Decides about the message of a version. The message is undefined if it is invalid. */
export type HealthJudge = (message: HealthAcknowledgement | undefined) => Promise<HealthResponse["status"]>;

const END = 0x0a;
const SILENCE_MS = 5000;

/** The socket on which a newly started version reports that it works. Only the current user can connect to it. */
export class HealthEndpoint {
  readonly path: string;
  readonly #folder: string;
  readonly #server: Server;

  private constructor(folder: string, judge: HealthJudge) {
    this.#folder = folder;
    this.path = join(folder, HEALTH_SOCKET);
    this.#server = createServer({ allowHalfOpen: true }, (socket) => {
      void answer(socket, judge).catch(() => socket.destroy());
    });
  }

  static async open(judge: HealthJudge): Promise<HealthEndpoint> {
    const folder = await mkdtemp(HEALTH_FOLDER);
    await chmod(folder, 0o700);
    const endpoint = new HealthEndpoint(folder, judge);
    await once(endpoint.#server.listen(endpoint.path), "listening");
    return endpoint;
  }

  /** Waits for answers that are still being sent. */
  async close(): Promise<void> {
    await new Promise((resolve) => this.#server.close(resolve));
    await rm(this.#folder, { recursive: true, force: true });
  }
}

async function answer(socket: Socket, judge: HealthJudge): Promise<void> {
  socket.setTimeout(SILENCE_MS, () => socket.destroy());
  const frame = await readFrame(socket);
  // A program that connects without sending a message has no effect.
  if (!frame) return void socket.destroy();
  socket.setTimeout(0);
  const message = readHealthAcknowledgement(frame);
  const response: HealthResponse = { schemaVersion: 1, status: await judge(message.ok ? message.payload : undefined) };
  socket.setTimeout(SILENCE_MS);
  socket.end(`${JSON.stringify(response)}\n`);
}

function readFrame(socket: Socket): Promise<Buffer | undefined> {
  return new Promise((resolve) => {
    let received = Buffer.alloc(0);
    socket.on("data", (bytes) => {
      received = Buffer.concat([received, bytes]);
      const end = received.indexOf(END);
      if (end >= 0) resolve(received.subarray(0, end));
      else if (received.length > MAX_ACKNOWLEDGEMENT_BYTES) resolve(undefined);
    });
    for (const event of ["end", "error", "close"]) socket.on(event, () => resolve(undefined));
  });
}

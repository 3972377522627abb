import type { IncomingMessage } from "node:http";
import type { Socket } from "node:net";
import type { Port } from "@zorvy/desktop-ipc";
import { type WebSocket, WebSocketServer } from "ws";
import { Emitter } from "../events/Emitter.ts";
import { decodePortMessage, encodePortMessage } from "./portCodec.ts";

/** What of a page's request is needed to accept its connection. It can go to another process with the socket. */
export interface PortRequest {
  headers: IncomingMessage["headers"];
  /** Encoded messages that were posted before the port has started. */
  waiting: Uint8Array[];
}

/** No message of ours comes near: what is large travels in parts of 1 MiB. */
const LONGEST_MESSAGE = 256 * 1024 * 1024;

const handshakes = new WebSocketServer({
  noServer: true,
  perMessageDeflate: false,
  maxPayload: LONGEST_MESSAGE,
  // As with ports inside a page, who has waited for a message goes on before the next one is heard, also when both come
  // together.
  allowSynchronousEvents: false,
});

/**
 * A port whose other end is in a page. The page's connection stays unanswered until `start`, so that it can still be
 * given to a worker process, which then talks with the page directly.
 */
export class SocketPort extends Emitter<{ message: [message: unknown]; close: [] }> implements Port {
  readonly #socket: Socket;
  readonly #request: PortRequest;
  #connection: WebSocket | undefined;
  #isClosed = false;

  constructor(socket: Socket, request: PortRequest) {
    super();
    this.#socket = socket;
    this.#request = request;
    socket.on("error", this.#lose);
    socket.on("close", this.#lose);
    // A socket that nobody reads doesn't notice its end. The page sends nothing before it has been answered.
    socket.resume();
  }

  postMessage(message: unknown): void {
    if (this.#isClosed) throw new Error("The port is closed");
    const bytes = encodePortMessage(message);
    if (this.#connection) this.#connection.send(bytes);
    else this.#request.waiting.push(bytes);
  }

  start(): void {
    if (this.#isClosed || this.#connection) return;
    const { headers, waiting } = this.#request;
    const request = { method: "GET", headers, url: "/" } as IncomingMessage;
    handshakes.handleUpgrade(request, this.#socket, Buffer.alloc(0), (connection) => {
      this.#connection = connection;
      this.#forgetSocket();
      connection.on("message", (data: Buffer) => {
        const bytes = new Uint8Array(data.buffer, data.byteOffset, data.length);
        if (!this.#isClosed) this.emit("message", decodePortMessage(bytes));
      });
      connection.on("error", () => connection.terminate());
      connection.on("close", this.#lose);
      for (const bytes of waiting) connection.send(bytes);
    });
  }

  close(): void {
    if (this.#isClosed) return;
    if (this.#request.waiting.length) this.start();
    this.#isClosed = true;
    if (this.#connection) this.#connection.close();
    else this.#socket.destroy();
  }

  /** Gives the connection away, unanswered, with what waits for it. This port is closed then. */
  release(): { socket: Socket; request: PortRequest } {
    if (this.#isClosed) throw new Error("The port is closed");
    if (this.#connection) throw new Error("A port that has started can't go to another process");
    this.#isClosed = true;
    this.#forgetSocket();
    this.#socket.pause();
    return { socket: this.#socket, request: this.#request };
  }

  #forgetSocket(): void {
    this.#socket.off("error", this.#lose);
    this.#socket.off("close", this.#lose);
  }

  readonly #lose = () => {
    if (this.#isClosed) return;
    this.#isClosed = true;
    this.emit("close");
  };
}

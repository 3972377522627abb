import { createHash } from "node:crypto";
import type { Socket } from "node:net";
import type { Port } from "@zorvy/desktop-ipc";
import { WebSocket } from "ws";
import { Emitter } from "../events/Emitter.ts";
import { decodePortMessage, encodePortMessage } from "./portCodec.ts";

const connectionOptions = {
  /** How long the page may take to confirm the close. */
  closeTimeout: 30_000,
  /** Much larger than any message, as large content is sent in parts of 1 MiB. */
  maxPayload: 256 * 1024 * 1024,
  /**
   * Like ports within a page, delivers the next message only after a caller that awaited the previous one has
   * continued, even if both arrive together.
   */
  allowSynchronousEvents: false,
};

/**
 * The way in which the library's own server creates a connection. There is no public API for a request that has already
 * been answered.
 */
const ServedWebSocket = WebSocket as unknown as new (
  address: null,
  protocols: undefined,
  options: typeof connectionOptions,
) => WebSocket & { setSocket(socket: Socket, head: Buffer, options: typeof connectionOptions): void };

/** A constant of the WebSocket protocol, which every server appends to the key of a request. */
const ANSWER_SUFFIX = "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";

/**
 * A port whose other end is in a page. The page sends nothing before `start`, so until then the connection can be
 * passed to a worker process, which then communicates with the page directly.
 */
export class SocketPort extends Emitter<{ message: [message: unknown]; close: [] }> implements Port {
  readonly #socket: Socket;
  /** Encoded messages that were posted before the port was started. */
  readonly #waiting: Uint8Array[];
  #connection: WebSocket | undefined;
  #isClosed = false;

  /**
   * Accepts a page's request for a connection. The browser opens one connection at a time, so a delayed response would
   * block the ports of all windows.
   */
  static accept(socket: Socket, requestKey: string): SocketPort {
    const answer = createHash("sha1").update(`${requestKey}${ANSWER_SUFFIX}`).digest("base64");
    const headers = ["Upgrade: websocket", "Connection: Upgrade", `Sec-WebSocket-Accept: ${answer}`];
    socket.write(["HTTP/1.1 101 Switching Protocols", ...headers, "", ""].join("\r\n"));
    return new SocketPort(socket);
  }

  constructor(socket: Socket, waiting: Uint8Array[] = []) {
    super();
    this.#socket = socket;
    this.#waiting = waiting;
    socket.on("error", this.#lose);
    socket.on("close", this.#lose);
    // The end of a socket is only noticed while it is being read.
    socket.resume();
  }

  postMessage(message: unknown): void {
    if (this.#isClosed) throw new Error("The port is closed");
    const bytes = encodePortMessage(message);
    if (this.#connection) this.#connection.send(bytes);
    else this.#waiting.push(bytes);
  }

  start(): void {
    if (this.#isClosed || this.#connection) return;
    const connection = new ServedWebSocket(null, undefined, connectionOptions);
    connection.setSocket(this.#socket, Buffer.alloc(0), connectionOptions);
    this.#connection = connection;
    this.#forgetSocket();
    connection.on("message", (data: Buffer) => {
      const bytes = new Uint8Array(data.buffer, data.byteOffset, data.length);
      if (!this.#isClosed) this.emit("message", decodePortMessage(bytes));
    });
    connection.on("error", () => connection.terminate());
    connection.on("close", this.#lose);
    // An empty message tells the page that it can send.
    for (const bytes of [new Uint8Array(), ...this.#waiting]) connection.send(bytes);
  }

  close(): void {
    if (this.#isClosed) return;
    if (this.#waiting.length) this.start();
    this.#isClosed = true;
    if (this.#connection) this.#connection.close();
    else this.#socket.destroy();
  }

  /** Returns the connection and its queued messages, and closes this port. */
  release(): { socket: Socket; waiting: Uint8Array[] } {
    if (this.#isClosed) throw new Error("The port is closed");
    if (this.#connection) throw new Error("A port that has started can't go to another process");
    this.#isClosed = true;
    this.#forgetSocket();
    this.#socket.pause();
    return { socket: this.#socket, waiting: this.#waiting };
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

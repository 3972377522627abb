import { err, isPlainObject, ok, type Result } from "@zorvy/utils";
import {
  type BinaryMessage,
  binaryMessageSize,
  copyMessage,
  decodeBinaryMessage,
  encodeBinaryMessage,
  MESSAGE_LIMIT,
  type TransferKind,
} from "./binaryMessage.ts";

/** Payload bytes per "part" frame. Only the last part of a message is shorter. */
const PART_SIZE = 1024 * 1024;
/** The maximum length of an "rpc" message that is sent in a single frame. */
const INLINE_LIMIT = 64 * 1024;

export type TransferFrame =
  | { transfer: "begin"; id: number; size: number }
  | { transfer: "part"; id: number; offset: number; bytes: Uint8Array }
  | { transfer: "ack"; id: number }
  | { transfer: "inline"; id: number; bytes: Uint8Array };

/** The stage of receiving a message. */
export type TransferStage = "begin" | "decoding" | "decoded";

/**
 * Sends structured values over one message port, in both directions.
 *
 * A message is announced and then sent in parts, each after the previous one was acknowledged, so the receiver never
 * holds more than the message and one part. Short "rpc" messages are sent in a single frame instead. Only one message
 * can be sent at a time: await each `send` before the next.
 */
export class BinaryTransfer {
  readonly #post: (frame: TransferFrame, transfer?: ArrayBuffer[]) => void;
  readonly #observe: ((stage: TransferStage) => void) | undefined;
  readonly #kind: TransferKind;
  #sequence = 0;
  #closed = false;
  /** The frame that the other end hasn't acknowledged yet. */
  #waiting: { id: number; complete: (acknowledged: boolean) => void } | undefined;
  #incoming: { id: number; offset: number; buffer: Uint8Array } | undefined;

  /** `post` may transfer the buffers in `transfer`. */
  constructor(
    post: (frame: TransferFrame, transfer?: ArrayBuffer[]) => void,
    observe?: (stage: TransferStage) => void,
    kind: TransferKind = "file",
  ) {
    this.#post = post;
    this.#observe = observe;
    this.#kind = kind;
  }

  /** Returns whether the other end has received the whole value. */
  async send(value: unknown, onEncoded?: (milliseconds: number, size: number) => void): Promise<boolean> {
    const start = performance.now();
    const encoded = encodeBinaryMessage(value, this.#kind);
    if (!encoded.ok) return false;
    onEncoded?.(performance.now() - start, binaryMessageSize(encoded.payload));
    return this.sendEncoded(encoded.payload);
  }

  /** Sends the result of `encodeBinaryMessage` for the same kind of transfer. */
  async sendEncoded(message: BinaryMessage): Promise<boolean> {
    const size = binaryMessageSize(message);
    if (this.#closed || size > MESSAGE_LIMIT) return false;
    const id = ++this.#sequence;
    if (this.#kind === "rpc" && size <= INLINE_LIMIT) {
      return this.#tryPost({ transfer: "inline", id, bytes: copyMessage(message, 0, size) });
    }
    if (!(await this.#postAndWait({ transfer: "begin", id, size }))) return false;
    for (let offset = 0; offset < size; offset += PART_SIZE) {
      const bytes = copyMessage(message, offset, Math.min(offset + PART_SIZE, size));
      if (!(await this.#postAndWait({ transfer: "part", id, offset, bytes }, [bytes.buffer]))) return false;
    }
    return true;
  }

  /**
   * Processes a frame from the port. Returns the value when a message is complete, otherwise `undefined`. After a
   * failure, the two ends are out of sync, and the port can't be used any more.
   */
  accept(frame: unknown): Result<unknown, string> | undefined {
    if (this.#closed) return err("File transfer is closed");
    if (!isPlainObject(frame) || !Number.isSafeInteger(frame.id)) return err("Invalid file transfer");
    const { transfer, bytes, size } = frame;
    const id = frame.id as number;
    if (transfer === "ack" && id === this.#waiting?.id) {
      this.#settle(true);
      return undefined;
    }
    if (!this.#incoming) {
      if (transfer === "inline" && this.#kind === "rpc" && isBytes(bytes) && bytes.length <= INLINE_LIMIT) {
        return this.#decode(bytes, "Invalid binary message");
      }
      if (transfer === "begin" && isMessageSize(size)) return this.#begin(id, size);
    } else if (transfer === "part" && id === this.#incoming.id && isBytes(bytes)) {
      const { offset, buffer } = this.#incoming;
      if (frame.offset === offset && bytes.length === Math.min(PART_SIZE, buffer.length - offset)) {
        return this.#addPart(this.#incoming, bytes);
      }
    }
    return err("Invalid file transfer frame");
  }

  /** Closes the transfer. A pending `send` resolves to `false`. */
  close(): void {
    this.#closed = true;
    this.#incoming = undefined;
    this.#settle(false);
  }

  #settle(acknowledged: boolean): void {
    const waiting = this.#waiting;
    this.#waiting = undefined;
    waiting?.complete(acknowledged);
  }

  #begin(id: number, size: number): Result<unknown, string> | undefined {
    this.#observe?.("begin");
    this.#incoming = { id, offset: 0, buffer: new Uint8Array(size) };
    return this.#acknowledge(id);
  }

  #addPart(incoming: { id: number; offset: number; buffer: Uint8Array }, bytes: Uint8Array) {
    incoming.buffer.set(bytes, incoming.offset);
    incoming.offset += bytes.length;
    const failure = this.#acknowledge(incoming.id);
    if (failure || incoming.offset < incoming.buffer.length) return failure;
    this.#incoming = undefined;
    this.#observe?.("decoding");
    const message = this.#decode(incoming.buffer, "Invalid file transfer encoding");
    if (message.ok) this.#observe?.("decoded");
    return message;
  }

  #acknowledge(id: number): Result<unknown, string> | undefined {
    return this.#tryPost({ transfer: "ack", id }) ? undefined : err("File transfer is closed");
  }

  #decode(bytes: Uint8Array, failure: string): Result<unknown, string> {
    try {
      return ok(decodeBinaryMessage(bytes, this.#kind));
    } catch {
      return err(failure);
    }
  }

  #postAndWait(frame: TransferFrame, transfer?: ArrayBuffer[]): Promise<boolean> {
    if (this.#closed) return Promise.resolve(false);
    return new Promise((complete) => {
      // Set before posting: within one process, the response may arrive synchronously.
      this.#waiting = { id: frame.id, complete };
      this.#tryPost(frame, transfer);
    });
  }

  #tryPost(frame: TransferFrame, transfer?: ArrayBuffer[]): boolean {
    try {
      this.#post(frame, transfer);
      return true;
    } catch {
      this.close();
      return false;
    }
  }
}

function isBytes(value: unknown): value is Uint8Array {
  return value instanceof Uint8Array;
}

function isMessageSize(value: unknown): value is number {
  return Number.isSafeInteger(value) && (value as number) > 0 && (value as number) <= MESSAGE_LIMIT;
}

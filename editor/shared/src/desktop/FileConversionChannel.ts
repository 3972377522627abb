import type { DocumentKind } from "@zorvy/constants";
import {
  type Answer,
  BinaryTransfer,
  type ConversionMethods,
  type ConversionReply,
  conversionChannels,
  MessageChannelPort,
  type TransferStage,
} from "@zorvy/desktop-ipc";
import { Destroyable } from "@zorvy/signals";
import { err, exclusiveRunner, isPlainObject, PendingRequests, toError } from "@zorvy/utils";

/** In milliseconds. The worker responds once the file is open; from then on data must arrive continuously. */
const SILENCE_LIMIT_MS = 120_000;

/**
 * The connection to the conversion worker, which has the contents of the window's file. Requests run one after another.
 * After a failure, the next request opens a new port.
 */
export class FileConversionChannel extends Destroyable {
  readonly #kind: DocumentKind;
  readonly #observe: (stage: TransferStage) => void;
  readonly #runExclusively = exclusiveRunner();
  #port: ConversionPort | undefined;

  constructor(kind: DocumentKind, observe: (stage: TransferStage) => void) {
    super();
    this.#kind = kind;
    this.#observe = observe;
    this.onDestroy(() => this.#port?.close());
  }

  /** Never rejects. */
  request<Method extends keyof ConversionMethods>(
    method: Method,
    input: ConversionMethods[Method]["input"],
  ): Promise<Answer<ConversionMethods[Method]["payload"]>> {
    return this.#runExclusively(async () => {
      try {
        if (!this.#port?.isOpen) this.#port = new ConversionPort(conversionChannels[this.#kind], this.#observe);
        return (await this.#port.ask(method, input)) as ConversionReply<Method>["result"];
      } catch (error) {
        return err(toError(error).message);
      }
    });
  }
}

/** A port to the worker. It is closed after a protocol error. */
class ConversionPort {
  isOpen = true;
  readonly #port: MessageChannelPort;
  readonly #transfer: BinaryTransfer;
  readonly #questions = new PendingRequests<Answer>({
    limitMs: SILENCE_LIMIT_MS,
    onExceeded: () => this.close("File conversion timed out"),
  });

  constructor(channel: string, observe: (stage: TransferStage) => void) {
    const { port1, port2 } = new MessageChannel();
    this.#port = new MessageChannelPort(port1);
    this.#transfer = new BinaryTransfer((frame) => this.#port.postMessage(frame), observe);
    this.#port.on("message", (frame) => this.#accept(frame));
    this.#port.on("close", () => this.close());
    this.#port.start();
    // Windows with local files have an opaque origin, which can't be used as a target.
    window.postMessage({ channel }, window.origin === "null" ? "*" : window.origin, [port2]);
  }

  async ask(method: string, input: unknown): Promise<Answer> {
    const { id, answer } = this.#questions.add();
    if (!(await this.#transfer.send({ id, method, input }))) this.close("File transfer failed");
    return answer;
  }

  close(reason = "File conversion channel closed"): void {
    this.isOpen = false;
    this.#transfer.close();
    this.#port.close();
    this.#questions.resolveAll(err(reason));
  }

  #accept(frame: unknown): void {
    this.#questions.restartTimeout();
    const message = this.#transfer.accept(frame);
    if (!message) return;
    const reply = message.ok && message.payload;
    if (isReply(reply)) this.#questions.resolve(reply.id, reply.result);
    else this.close();
  }
}

function isReply(value: unknown): value is ConversionReply {
  return isPlainObject(value) && isPlainObject(value.result) && typeof value.result.ok === "boolean";
}

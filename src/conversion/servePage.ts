import { BinaryTransfer, type ConversionReply, type Port } from "@zorvy/desktop-ipc";
import { isPlainObject } from "@zorvy/utils";

export interface PageListeners {
  /** The port has closed, or is of no further use because the page didn't wait for an answer or sent what is no request. */
  onLost(): void;
  onAnswered?(): void;
}

/** Answers a page's requests over its port, one after another. Returns the function that ends that, without `onLost`. */
export function servePage(
  port: Port,
  answer: (method: unknown, input: unknown) => Promise<ConversionReply["result"]>,
  { onLost, onAnswered }: PageListeners,
): () => void {
  const transfer = new BinaryTransfer((frame) => port.postMessage(frame));
  let isBusy = false;
  let hasEnded = false;
  const end = () => {
    hasEnded = true;
    transfer.close();
    port.close();
  };
  const lose = () => {
    if (hasEnded) return;
    end();
    onLost();
  };

  port.on("message", async (frame) => {
    const message = transfer.accept(frame);
    if (!message) return;
    const request = message.ok && message.payload;
    if (isBusy || !isPlainObject(request) || !Number.isSafeInteger(request.id)) return lose();
    isBusy = true;
    const isReceived = await transfer.send({ id: request.id, result: await answer(request.method, request.input) });
    isBusy = false;
    if (!isReceived) lose();
    onAnswered?.();
  });
  port.on("close", lose);
  port.start();
  return end;
}

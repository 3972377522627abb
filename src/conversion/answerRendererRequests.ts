import { BinaryTransfer, type ConversionReply, type OpeningEncoding, type Port } from "@zorvy/desktop-ipc";
import { exclusiveRunner, isPlainObject } from "@zorvy/utils";

export interface RendererListeners {
  /** Called when the port has closed or the renderer has sent an invalid request. */
  onLost(): void;
  onAnswered?(): void;
  /** Called when the document was encoded for the renderer for the first time. */
  onOpeningEncoded?(encoding: OpeningEncoding): void;
}

/**
 * Answers a renderer's requests over its port, one after another. Returns a function that stops this without calling
 * `onLost`.
 */
export function answerRendererRequests(
  port: Port,
  answer: (method: unknown, input: unknown) => Promise<ConversionReply["result"]>,
  { onLost, onAnswered, onOpeningEncoded }: RendererListeners,
): () => void {
  const transfer = new BinaryTransfer((frame) => port.postMessage(frame));
  // A renderer can send its next request before this process knows that its answer was sent completely.
  const inTurn = exclusiveRunner();
  let hasEnded = false;
  let hasOpened = false;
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
    if (!isPlainObject(request) || !Number.isSafeInteger(request.id)) return lose();
    await inTurn(async () => {
      if (hasEnded) return;
      const result = await answer(request.method, request.input);
      const onEncoded = (durationMs: number, bytes: number) => {
        if (hasOpened || !result.ok || request.method === "asset") return;
        hasOpened = true;
        onOpeningEncoded?.({ durationMs, bytes });
      };
      if (!(await transfer.send({ id: request.id, result }, onEncoded))) lose();
      onAnswered?.();
    });
  });
  port.on("close", lose);
  port.start();
  return end;
}

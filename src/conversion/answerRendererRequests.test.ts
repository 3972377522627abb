/*
 * Checks that requests are answered in turn even when the next one arrives before the previous
 * send has resolved. Both ends live in the test and hand frames to each other by direct calls.
 */
import { BinaryTransfer, type Port } from "@zorvy/desktop-ipc";
import { ok } from "@zorvy/utils";
import { expect, test, vi } from "vitest";
import { answerRendererRequests } from "./answerRendererRequests.ts";

test("a renderer can send its next request as soon as it receives an answer", async () => {
  const answered: number[] = [];
  let deliver!: (frame: unknown) => void;
  const page = new BinaryTransfer((frame) => deliver(frame));
  const ask = (id: number) => void page.send({ id, method: "asset", input: id });
  // Frames that arrive together are handled together.
  const port: Port = {
    postMessage(frame) {
      const answer = page.accept(frame);
      if (!answer?.ok) return;
      answered.push((answer.payload as { id: number }).id);
      // This runs inside the answering side's own `postMessage` call, so the next request can
      // arrive while that side still awaits its send.
      if (answered.length < 3) ask(answered.length + 1);
    },
    start() {},
    close() {},
    on(event: "message" | "close", listener: (frame?: unknown) => void) {
      if (event === "message") deliver = listener;
      return () => {};
    },
  };
  const onLost = vi.fn();
  answerRendererRequests(port, async () => ok(new Uint8Array(3)), { onLost });
  ask(1);
  await expect.poll(() => answered).toEqual([1, 2, 3]);
  expect(onLost).not.toHaveBeenCalled();
});

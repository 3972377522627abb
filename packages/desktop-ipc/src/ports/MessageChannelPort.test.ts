/*
 * Checks over a real `MessageChannel` that closing one end loses none of the messages posted
 * before it, and that listeners hear nothing until `start`.
 */
import { expect, it } from "vitest";
import { MessageChannelPort } from "./MessageChannelPort.ts";

it("delivers everything that was posted before a close, after it is started", async () => {
  const { port1, port2 } = new MessageChannel();
  const near = new MessageChannelPort(port1);
  const far = new MessageChannelPort(port2);
  const heard: unknown[] = [];
  near.on("close", () => heard.push("near end closed"));
  far.on("message", (message) => heard.push(message));
  near.postMessage(1);
  near.postMessage({ bytes: new Uint8Array([2]) });
  near.close();
  await new Promise((resolve) => setTimeout(resolve, 10));
  expect(heard).toEqual([]);
  const closed = new Promise<void>((resolve) => far.on("close", resolve));
  far.start();
  await closed;
  expect(heard).toEqual([1, { bytes: new Uint8Array([2]) }]);
  // The near end closed itself, and the far end became closed on receiving the closing message, so
  // both refuse to post.
  for (const port of [near, far]) expect(() => port.postMessage(3)).toThrow("The port is closed");
});

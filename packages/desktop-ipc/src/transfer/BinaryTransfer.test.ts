/*
 * Checks `BinaryTransfer` and its encoding, mostly between two transfers joined by a real message
 * channel. `connect` records the sender's frames, the receiver's stages and the completed
 * messages, which the tests compare with the expected protocol. Refusals and closing are tested on
 * single transfers whose `post` does nothing or throws.
 */
import { unwrap } from "@zorvy/utils";
import { afterEach, describe, expect, it } from "vitest";
import { MessageChannelPort } from "../ports/MessageChannelPort.ts";
import { BinaryTransfer, type TransferFrame, type TransferStage } from "./BinaryTransfer.ts";
import {
  binaryMessageSize,
  copyMessage,
  decodeBinaryMessage,
  encodeBinaryMessage,
  type TransferKind,
} from "./binaryMessage.ts";

const MIB = 1024 * 1024;
const cleanups: (() => void)[] = [];
afterEach(() => {
  // `splice(0)` empties the list while returning its items, so no cleanup runs again after a later
  // test.
  for (const cleanup of cleanups.splice(0)) cleanup();
});

/** Returns two transfers connected by a real channel, and the frames that the first one posts. */
function connect(kind: TransferKind) {
  const channel = new MessageChannel();
  const ports = [new MessageChannelPort(channel.port1), new MessageChannelPort(channel.port2)] as const;
  const frames: TransferFrame[] = [];
  const received: unknown[] = [];
  const stages: TransferStage[] = [];
  const sender = new BinaryTransfer(
    (frame) => {
      frames.push(frame);
      // The list of buffers to transfer isn't passed on. A transferred buffer would be detached,
      // and the recorded part would then show a length of 0.
      ports[0].postMessage(frame);
    },
    undefined,
    kind,
  );
  const receiver = new BinaryTransfer(
    (frame) => ports[1].postMessage(frame),
    (stage) => stages.push(stage),
    kind,
  );
  ports[0].on("message", (frame) => sender.accept(frame));
  ports[1].on("message", (frame) => {
    const message = receiver.accept(frame);
    // `accept` returns `undefined` until a message is complete, but failures are results too and
    // would also land in `received`.
    if (message) received.push(message);
  });
  for (const port of ports) port.start();
  cleanups.push(() => ports[0].close());
  return { sender, receiver, frames, received, stages };
}

/** Returns a byte array whose encoding has exactly this length. */
function messageOf(size: number, kind: TransferKind): Uint8Array {
  // A trial encoding measures the overhead. For size 100, the trial array has 92 bytes and encodes
  // to 92 + n, so the returned array has 92 + 100 - (92 + n) = 100 - n bytes. This holds only if
  // both arrays need the same overhead, and `size` must be at least 8.
  const header = encodeBinaryMessage(new Uint8Array(size - 8), kind);
  if (!header.ok) throw new Error(header.error);
  return new Uint8Array(size - 8 + size - binaryMessageSize(header.payload)).fill(7);
}

describe("BinaryTransfer", () => {
  // The sizes sit on both sides of the limits: 65,536 bytes is the longest inline "rpc" message,
  // and 1 MiB is a full part. A "file" message is announced even when it is short.
  it.each([
    { kind: "rpc", size: 65_536, frames: ["inline"] },
    { kind: "rpc", size: 65_537, frames: ["begin", "part 0 65537"] },
    { kind: "file", size: 100, frames: ["begin", "part 0 100"] },
    { kind: "file", size: MIB, frames: ["begin", `part 0 ${MIB}`] },
    { kind: "file", size: MIB + 1, frames: ["begin", `part 0 ${MIB}`, `part ${MIB} 1`] },
  ] as const)("sends $size bytes of kind $kind as $frames", async ({ kind, size, frames: expected }) => {
    const { sender, frames, received, stages } = connect(kind);
    const message = messageOf(size, kind);
    let encodedSize = 0;
    expect(await sender.send(message, (_, size) => (encodedSize = size))).toBe(true);
    // An inline frame isn't acknowledged, so `send` may resolve before the message has arrived.
    await expect.poll(() => received.length).toBe(1);
    expect(Buffer.compare((received[0] as { payload: Uint8Array }).payload, message)).toBe(0);
    expect(encodedSize).toBe(size);
    expect(
      frames.map((frame) =>
        frame.transfer === "part" ? `part ${frame.offset} ${frame.bytes.length}` : frame.transfer,
      ),
    ).toEqual(expected);
    // Inline messages skip the observer, and "begin" is reported once per message, not per part.
    expect(stages).toEqual(expected.length > 1 ? ["begin", "decoding", "decoded"] : []);
  });

  it("keeps built-in types, shared references and cycles of rpc messages", async () => {
    const { sender, received } = connect("rpc");
    const shared = { id: 1 };
    const value: Record<string, unknown> = {
      assets: new Map([[3, new Uint8Array([1, 2])]]),
      date: new Date(5),
      error: new TypeError("no"),
      huge: 2n ** 80n,
      nothing: undefined,
      first: shared,
      second: shared,
    };
    value.self = value;
    await sender.send(value);
    await expect.poll(() => received).toHaveLength(1);
    const { payload } = received[0] as { payload: typeof value };
    expect(payload).toEqual(value);
    // `toEqual` would also accept equal copies, so identity is checked separately for the cycle
    // and the shared object.
    expect(payload.self).toBe(payload);
    expect(payload.first).toBe(payload.second);
  });

  it("refuses frames that don't continue the message", () => {
    // The last case fills this shared array with 0xc1 while the table is built, so all cases see
    // those bytes. Only the last one gets as far as decoding, where the first byte announces
    // enclosures and the next four a value far longer than the remaining five bytes.
    const bytes = new Uint8Array(10);
    const begin = { transfer: "begin", id: 1, size: 10 };
    // Only the result of the last frame in a case counts; the frames before it set up the state.
    // With a size of 10 announced, for example, the first part must have offset 0 and exactly 10
    // bytes, so a part of 9 bytes is refused.
    const cases: [frames: unknown[], error: string][] = [
      [[null], "Invalid file transfer"],
      [[{ transfer: "ack", id: 1.5 }], "Invalid file transfer"],
      [[{ transfer: "ack", id: 1 }], "Invalid file transfer frame"],
      [[{ transfer: "inline", id: 1, bytes }], "Invalid file transfer frame"],
      [[{ transfer: "begin", id: 1, size: 0 }], "Invalid file transfer frame"],
      [[{ transfer: "begin", id: 1, size: 512 * MIB + 1 }], "Invalid file transfer frame"],
      [[begin, begin], "Invalid file transfer frame"],
      [[begin, { transfer: "part", id: 2, offset: 0, bytes }], "Invalid file transfer frame"],
      [[begin, { transfer: "part", id: 1, offset: 1, bytes }], "Invalid file transfer frame"],
      [[begin, { transfer: "part", id: 1, offset: 0, bytes: bytes.subarray(1) }], "Invalid file transfer frame"],
      [[begin, { transfer: "part", id: 1, offset: 0, bytes: bytes.fill(0xc1) }], "Invalid file transfer encoding"],
    ];
    for (const [frames, error] of cases) {
      const transfer = new BinaryTransfer(() => {});
      expect(frames.map((frame) => transfer.accept(frame)).at(-1)).toEqual({ ok: false, error });
    }
  });

  it("ends a send when it is closed or its port fails", async () => {
    const silent = new BinaryTransfer(() => {});
    // `send` runs synchronously up to its first wait, so the "begin" frame is already posted and
    // unacknowledged when `close` is called.
    const pending = silent.send("text");
    silent.close();
    expect(await pending).toBe(false);
    expect(await silent.send("text")).toBe(false);
    expect(silent.accept({ transfer: "ack", id: 1 })).toEqual({ ok: false, error: "File transfer is closed" });

    const broken = new BinaryTransfer(() => {
      throw new Error("closed");
    });
    // The failing post closes the transfer, which settles the waiting promise with `false`. It
    // would hang if the wait were registered only after posting.
    expect(await broken.send("text")).toBe(false);
  });
});

it.each(["file", "rpc"] as const)("copies long bytes neither when encoding nor when decoding a %s message", (kind) => {
  const encode = (value: unknown) => unwrap(encodeBinaryMessage(value, kind), (reason) => new Error(reason));
  // At 5,000 bytes, each piece is above the 4,096 from which byte arrays are enclosed instead of
  // copied.
  const pieces = Array.from({ length: 9 }, (_, index) => new Uint8Array(5_000).fill(index));
  const value = {
    parts: { "xl/sheet.xml": { data: pieces }, short: new Uint8Array([1, 2]) },
    list: [pieces[7], "text"],
  };
  const message = encode(value);
  // `includes` compares by identity, so this fails if a piece was copied while encoding.
  expect(pieces.every((piece) => message.includes(piece))).toBe(true);
  // `pieces[7]` occurs twice in the value but may be enclosed only once: nine pieces take 45,000
  // bytes, and a tenth would exceed the bound of 46,000.
  expect(binaryMessageSize(message)).toBeLessThan(9 * 5_000 + 1000);
  const joined = copyMessage(message);
  const decoded = decodeBinaryMessage(joined, kind) as typeof value;
  // Decoded pieces must be views of the joined message, not arrays with buffers of their own.
  expect(decoded.parts["xl/sheet.xml"].data.map(({ buffer }) => buffer === joined.buffer)).not.toContain(false);
  expect(decoded).toEqual(value);
  // Without long byte arrays, the message is a single piece with no head, which takes the other
  // path through decoding.
  expect(decodeBinaryMessage(copyMessage(encode("short")), kind)).toBe("short");
});

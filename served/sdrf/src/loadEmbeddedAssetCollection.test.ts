/*
 * Runs the loader on streams written in memory, with `store` callbacks that record what arrives
 * and when. The first test compares the stored files byte by byte, the second covers malformed
 * input, and the last covers the order of storing and failing.
 */
import { describe, expect, it } from "vitest";
import { loadEmbeddedAssetCollection } from "./loadEmbeddedAssetCollection.ts";
import { createByteStream, writeAssetCollection, writeLines } from "./testing/writeSdrf.ts";

/**
 * Has an entry for the ID `-2:1` alone, so `-2:2` is a file without a type.
 */
const TYPES = { "-2:1": ["image/png", ""] };
const { signal } = new AbortController();

function pictureOf(length: number, type: string): Blob {
  // Numbers above 255 wrap around: index 1 gives 7919 >> 3 = 989, which is stored as 221. The
  // varying bytes would reveal pieces that are lost or swapped.
  return new Blob([Uint8Array.from({ length }, (_, index) => (index * 7919) >> 3)], { type });
}

describe("pictures that are embedded in a snapshot", () => {
  it("are stored one at a time and unchanged", async () => {
    // The first picture has 1,333,336 base64 characters, which `decodeBlob` reads in 6 pieces of
    // up to 262,144. The empty one passes through its loop without a piece.
    const pictures = [pictureOf(1_000_000, "image/png"), pictureOf(0, "image/svg+xml"), pictureOf(5, "image/jpeg")];
    const { stream, types } = await writeAssetCollection(pictures);
    const stored: [string, Blob][] = [];
    let running = 0;
    await loadEmbeddedAssetCollection(
      createByteStream(stream, Array(50).fill(65_537)),
      types,
      signal,
      async (id, blob) => {
        // A second call during the timeout below would raise the number to 2.
        expect(++running).toBe(1);
        await new Promise((resolve) => setTimeout(resolve, 1));
        stored.push([id, blob]);
        running--;
      },
    );
    expect(stored.map(([id, blob]) => [id, blob.type])).toEqual(
      pictures.map(({ type }, index) => [`-2:${index + 1}`, type]),
    );
    for (const [index, [, blob]] of stored.entries()) {
      expect(Buffer.from(await blob.arrayBuffer()).equals(Buffer.from(await pictures[index]!.arrayBuffer()))).toBe(
        true,
      );
    }
  });

  // A row has a part of the expected message, the tokens of a single frame and the types. In the
  // long text, the space makes the first piece shorter than the 196,608 bytes it must have, and
  // more text follows, so it is rejected.
  it.each<[string, unknown[], unknown]>([
    ["Embedded assets collection must be an SDRF sequence", [-1, "-2:1", "AAE=", -3], TYPES],
    ["Invalid embedded asset types", [-23, "-2:1", "AAE=", -3], [TYPES]],
    ["Invalid embedded asset ID", [-23, "-2:01", "AAE=", -3], TYPES],
    ["Invalid embedded asset ID", [-23, "3:1", "AAE=", -3], TYPES],
    ["Embedded asset contents must be base64 text", [-23, "-2:1", 5, -3], TYPES],
    ["Embedded asset contents must be base64 text", [-23, "-2:1", `AA A${"A".repeat(2 ** 21)}`, -3], TYPES],
    ["Invalid or missing embedded asset type", [-23, "-2:2", "AAE=", -3], TYPES],
    ["the pair is incomplete", [-23, "-2:1", -3], TYPES],
    ["Unexpected end of token stream", [-23, "-2:1", "AAE="], TYPES],
    ["No class registered", [-23, "-2:1", -12, 1], TYPES],
  ])("from a malformed stream are rejected: %s", async (message, frame, types) => {
    await expect(
      loadEmbeddedAssetCollection(createByteStream(writeLines([frame])), types, signal, () => {}),
    ).rejects.toThrow(message);
  });

  it("are still stored if reading fails afterwards", async () => {
    const events: string[] = [];
    const stream = createByteStream(writeLines([[-23, "-2:1", "AAE=", "wrong", "AAE="]]));
    const store = async () => {
      await new Promise((resolve) => setTimeout(resolve, 5));
      events.push("stored");
    };
    // The second ID is invalid while the first file is still being stored. The loader waits for
    // `pending` before it throws; otherwise "failed" would come first.
    await loadEmbeddedAssetCollection(stream, TYPES, signal, store).catch(() => events.push("failed"));
    expect(events).toEqual(["stored", "failed"]);

    const full = loadEmbeddedAssetCollection(
      createByteStream(writeLines([[-23, "-2:1", "AAE="], [-3]])),
      TYPES,
      signal,
      async () => {
        // This rejects `pending`, which `afterStep` returns to the reading loop, so the error
        // reaches the caller.
        throw new Error("the disk is full");
      },
    );
    await expect(full).rejects.toThrow("the disk is full");
  });
});

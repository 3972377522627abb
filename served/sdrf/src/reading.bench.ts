/*
 * Measures the reading of two large streams: embedded pictures and small records. `once` keeps the
 * written bytes, `arrivalOf` delivers them in pieces, and the two `read` functions consume them.
 * `longestBlock` and `heldMemory` wrap this reading to measure responsiveness and memory instead
 * of the total time.
 */
import { toBase64 } from "@zorvy/utils";
import type { Benchmark } from "../../../scripts/build/benchmark.ts";
import { loadEmbeddedAssetCollection } from "./loadEmbeddedAssetCollection.ts";
import { readSdrfStream } from "./readSdrfStream.ts";
import { writeLines, writeTokens } from "./testing/writeSdrf.ts";

const MEGABYTE = 2 ** 20;
const PICTURES = 25;

/** 25 pictures of 3 MB each, which are 100 MB in the stream. */
function writePictures(): Uint8Array {
  // The length is a multiple of 3, so base64 makes exactly 4 MB of it, without padding.
  const contents = toBase64(new Uint8Array(3 * MEGABYTE).fill(137));
  // A picture's ID and contents share a frame, so the loader can store it before it reads the next
  // one.
  return writeLines([[-23], ...Array.from({ length: PICTURES }, (_, index) => [`-2:${index + 1}`, contents]), [-3]]);
}

/** 100 MB of records like those of a document. */
function writeRecords(): Uint8Array {
  const text = "Стороны договорились о нижеследующем.";
  const records = Array.from({ length: 1000 }, (_, id) => ({ id, text, bold: false, size: 12.5 }));
  // Without the markers of the surrounding list, the records can be repeated as items of one long
  // sequence.
  const frame = writeTokens(records).slice(1, -1);
  // Measured in encoded bytes, as Cyrillic letters take two bytes each in UTF-8. Rounding up gives
  // at least 100 MB.
  const count = Math.ceil((100 * MEGABYTE) / writeLines([frame]).length);
  return writeLines([[-23], ...Array<unknown[]>(count).fill(frame), [-3]]);
}

/** Creates the stream once for all rounds, because the garbage of writing it would slow down the measured code. */
function once(write: () => Uint8Array): () => Uint8Array {
  let stream: Uint8Array | undefined;
  return () => (stream ??= write());
}

const [pictures, records] = [once(writePictures), once(writeRecords)];

/** Returns a stream that delivers bytes like a network: in pieces, with time for other tasks in between. */
function arrivalOf(bytes: Uint8Array): ReadableStream<Uint8Array> {
  let at = 0;
  return new ReadableStream({
    async pull(controller) {
      // Gives timers a chance to run between pieces, which `longestBlock` depends on.
      await new Promise(setImmediate);
      if (at >= bytes.length) controller.close();
      else controller.enqueue(bytes.subarray(at, (at += 65_536)));
    },
  });
}

async function readRecords(stream: Uint8Array): Promise<void> {
  await readSdrfStream(arrivalOf(stream), { onReady: (root: any) => root.skip() });
}

async function readPictures(stream: Uint8Array, onPicture = () => {}): Promise<void> {
  const types = Object.fromEntries(
    Array.from({ length: PICTURES }, (_, index) => [`-2:${index + 1}`, ["image/jpeg", ""]]),
  );
  await loadEmbeddedAssetCollection(arrivalOf(stream), types, new AbortController().signal, onPicture);
}

/** Returns the longest time in which no other task could run. */
async function longestBlock(work: () => Promise<unknown>): Promise<number> {
  let [last, longest] = [performance.now(), 0];
  // Runs when the event loop is free, so a long gap between two calls means blocking. Calls at 0,
  // 2 and 40 ms give 38.
  const look = () => {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
  };
  const timer = setInterval(look, 1);
  await work();
  // Catches a block at the very end, after the timer's last turn.
  look();
  clearInterval(timer);
  return longest;
}

async function heldMemory(stream: Uint8Array): Promise<number> {
  const held = () => {
    // `gc` exists if Node.js was started with `--expose-gc`. Without it, garbage that hasn't been
    // collected counts as held memory.
    globalThis.gc?.();
    const { heapUsed, external } = process.memoryUsage();
    return (heapUsed + external) / MEGABYTE;
  };
  // The stream already exists here, so its own 100 MB are not part of the result.
  const before = held();
  let most = 0;
  await readPictures(stream, () => {
    most = Math.max(most, held() - before);
  });
  return most;
}

export default [
  {
    name: "stream: 100 MB of pictures",
    limit: 5000,
    rounds: 3,
    prepare: pictures,
    // The arrow function passes the stream alone, so that no further argument can take the place
    // of `onPicture`.
    run: (stream) => readPictures(stream),
  },
  { name: "stream: 100 MB of records", limit: 8000, rounds: 3, prepare: records, run: readRecords },
  {
    name: "stream: the longest block of a page by pictures",
    limit: 50,
    rounds: 3,
    prepare: pictures,
    run: (stream) => longestBlock(() => readPictures(stream)),
  },
  {
    name: "stream: the longest block of a page by records",
    limit: 50,
    rounds: 3,
    prepare: records,
    run: (stream) => longestBlock(() => readRecords(stream)),
  },
  {
    name: "stream: the memory held by the reading of pictures",
    limit: 50,
    unit: "MB",
    rounds: 1,
    prepare: pictures,
    run: heldMemory,
  },
] satisfies Benchmark[];

import { assert } from "@zorvy/utils";

/** Downloads one file, or returns `null` if it doesn't exist. */
type FetchChunk<Content> = (fileName: string, signal: AbortSignal) => Promise<Content | null>;
type Settled<Content> = { status: "fulfilled"; data: Content | null } | { status: "rejected"; error: unknown };

/**
 * Downloads files in parallel and yields them in the requested order. The first file is downloaded alone, since the
 * document can't be shown without it. The remaining downloads are aborted when one fails, when a file is missing, or
 * when the caller stops iterating.
 */
export class ChunkDownloader {
  readonly #windowSize: number;

  /** `windowSize` is the maximum number of parallel downloads. */
  constructor({ windowSize }: { windowSize: number }) {
    const isSize = Number.isInteger(windowSize) && windowSize > 0;
    assert(isSize, `Chunk download window size must be a positive integer, got ${windowSize}`);
    this.#windowSize = windowSize;
  }

  /** After a missing file, yields `null` and ends. */
  async *download<Content>(
    fileNames: readonly string[],
    fetchChunk: FetchChunk<Content>,
  ): AsyncGenerator<Content | null> {
    const [first, ...others] = fileNames;
    if (first === undefined) return;
    const abort = new AbortController();
    const { signal } = abort;
    const downloads: Promise<Settled<Content>>[] = [];
    const startNext = async () => {
      const fileName = others[downloads.length];
      if (fileName === undefined || signal.aborted) return;
      const download = this.settleChunkDownload(fileName, signal, fetchChunk);
      downloads.push(download);
      const settled = await download;
      if (settled.status === "rejected") abort.abort(settled.error);
      else if (settled.data === null) abort.abort();
      else void startNext();
    };
    try {
      const content = await fetchChunk(first, signal);
      if (content !== null) for (let count = 0; count < this.#windowSize; count++) void startNext();
      yield content;
      if (content === null) return;
      for (let index = 0; index < others.length; index++) {
        const settled = await downloads[index]!;
        if (settled.status === "rejected") throw settled.error;
        yield settled.data;
        if (settled.data === null) return;
      }
    } finally {
      abort.abort();
    }
  }

  /** Never rejects: a failure is reported only when the file's turn comes. */
  async settleChunkDownload<Content>(
    fileName: string,
    signal: AbortSignal,
    fetchChunk: FetchChunk<Content>,
  ): Promise<Settled<Content>> {
    try {
      return { status: "fulfilled", data: await fetchChunk(fileName, signal) };
    } catch (error) {
      return { status: "rejected", error };
    }
  }
}

export const chunkDownloader = new ChunkDownloader({ windowSize: 32 });

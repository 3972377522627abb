import { assert } from "@zorvy/utils";

/** Gets one file; null when there is none. */
type FetchChunk<Content> = (fileName: string, signal: AbortSignal) => Promise<Content | null>;
type Settled<Content> = { status: "fulfilled"; data: Content | null } | { status: "rejected"; error: unknown };

/**
 * Downloads files beside each other and hands them on in their order. The first one comes alone, since nothing can be
 * shown without it. When one fails or isn't there, or nobody wants more, the others are given up.
 */
export class ChunkDownloader {
  readonly #windowSize: number;

  /** `windowSize` is how many downloads may run at once. */
  constructor({ windowSize }: { windowSize: number }) {
    const isSize = Number.isInteger(windowSize) && windowSize > 0;
    assert(isSize, `Chunk download window size must be a positive integer, got ${windowSize}`);
    this.#windowSize = windowSize;
  }

  /** Ends after the first file that isn't there, which is null. */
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

  /** Never rejects, so that a failure can wait until its turn comes. */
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

/** The one that loads documents. */
export const chunkDownloader = new ChunkDownloader({ windowSize: 32 });

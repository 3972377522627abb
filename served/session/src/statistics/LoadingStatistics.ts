import { AppLoadingState } from "@zorvy/editor-shared";
import { Initable, reaction, service } from "@zorvy/signals";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { rum } from "./Rum.ts";

const MARKS: Readonly<Record<AppLoadingState, string | undefined>> = {
  [AppLoadingState.None]: undefined,
  [AppLoadingState.Start]: "document-loading-start",
  [AppLoadingState.Chunks]: "document-loading-chunks",
  [AppLoadingState.Complete]: "document-loading-complete",
};

/** Marks each loading stage of the document, and reports the duration and size of the download to `Rum`. */
export class LoadingStatistics extends Initable {
  #buildTime = 0;

  override init(): void {
    super.init();
    const start = rum.getTime();
    rum.sendTimeMark("document:loading");
    reaction(
      () => sessionAppStore.appLoadingState,
      (state) => {
        const mark = MARKS[state];
        if (mark) performance.mark(mark);
        if (state !== AppLoadingState.Complete) return;
        const params = { downloadedBytes: downloadedSince(start), buildTime: this.#buildTime };
        rum.sendDelta("document-loaded", rum.getTime() - start, params);
      },
    );
  }

  /** Builds the document with `build`, and records how long that takes. */
  async measureBuild<Result>(build: () => Promise<Result>): Promise<Result> {
    const start = rum.getTime();
    const result = await build();
    this.#buildTime = rum.getTime() - start;
    return result;
  }
}

export const loadingStatistics = service(LoadingStatistics);

/** Returns the size of all snapshots that the web page has downloaded since `start`, in bytes after decompression. */
function downloadedSince(start: number): number {
  const entries = performance.getEntriesByType("resource") as PerformanceResourceTiming[];
  return entries
    .filter(({ name, startTime }) => startTime >= start && name.includes("/snapshot/download"))
    .reduce((sum, { decodedBodySize }) => sum + decodedBodySize, 0);
}

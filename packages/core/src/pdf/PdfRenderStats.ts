import type { PdfFile } from "@zorvy/graphics";
import { action, observable } from "@zorvy/signals";

/** The size, memory use and duration of the latest rendering, as text for the log. */
export class PdfRenderStats {
  @observable.ref accessor pdfContentSizeString = "";
  /** The total growth of the heap. Memory that was freed in the meantime isn't subtracted. */
  @observable.ref accessor heapUsageString = "";
  @observable.ref accessor timeString = "";
  #lastHeapUsage = 0;
  #totalPdfHeapUsage = 0;
  #startTime = 0;

  @action reset(): void {
    this.#lastHeapUsage = readHeapUsage() ?? 0;
    this.#totalPdfHeapUsage = 0;
    this.#startTime = Date.now();
    this.#show(0, 0, 0);
  }

  @action measure({ contentSize }: Pick<PdfFile, "contentSize">): void {
    const usage = readHeapUsage();
    if (usage !== undefined) {
      this.#totalPdfHeapUsage += Math.max(0, usage - this.#lastHeapUsage);
      this.#lastHeapUsage = usage;
    }
    this.#show(contentSize, usage === undefined ? undefined : this.#totalPdfHeapUsage, Date.now() - this.#startTime);
  }

  #show(content: number, heap: number | undefined, time: number): void {
    this.pdfContentSizeString = inMegabytes(content);
    this.heapUsageString = heap === undefined ? "N/A" : inMegabytes(heap);
    this.timeString = `${time} ms`;
  }
}

/** Returns `undefined` if the browser doesn't provide this value. */
function readHeapUsage(): number | undefined {
  return (performance as { memory?: { usedJSHeapSize: number } }).memory?.usedJSHeapSize;
}

function inMegabytes(bytes: number): string {
  return `${Math.round(bytes / 1024 / 1024)} Mb`;
}

import type { PdfFile } from "@zorvy/graphics";
import { action, observable } from "@zorvy/signals";

/** What the latest rendering has taken, in words for the log. */
export class PdfRenderStats {
  @observable.ref accessor pdfContentSizeString = "";
  /** All that the heap has grown by, whatever was collected in between. */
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

/** Not every browser tells. */
function readHeapUsage(): number | undefined {
  return (performance as { memory?: { usedJSHeapSize: number } }).memory?.usedJSHeapSize;
}

function inMegabytes(bytes: number): string {
  return `${Math.round(bytes / 1024 / 1024)} Mb`;
}

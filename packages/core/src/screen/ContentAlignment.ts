import { viewport } from "@zorvy/graphics";
import { action, observable, service } from "@zorvy/signals";

/** The minimum space on each side of the pages, in screen pixels. */
export const PAGE_PADDING = 20;

/** The horizontal position of the pages in the viewport: centred, or on the left if the pane is too narrow. */
export class ContentAlignment {
  @observable.ref accessor #defaultLeftOffset = 0;
  @observable.ref accessor #minLeftOffset: number | undefined;

  /** The space on the left that other elements need, such as a ruler. */
  get minLeftOffset(): number {
    return this.#minLeftOffset ?? this.#defaultLeftOffset;
  }

  get align(): "left" | "center" {
    return this.#centered < this.minLeftOffset + PAGE_PADDING ? "left" : "center";
  }

  /** The distance from the left edge of the scrolled content to the pages. */
  get left(): number {
    return this.align === "left" ? Math.max(this.minLeftOffset, 0) + PAGE_PADDING : this.#centered;
  }

  get #centered(): number {
    return (viewport.viewport.width - viewport.contentFrame.width) / 2;
  }

  @action setDefaultLeftOffset(offset: number): void {
    this.#defaultLeftOffset = offset;
  }

  @action setMinLeftOffset(offset: number): void {
    this.#minLeftOffset = offset;
  }

  @action resetMinLeftOffset(): void {
    this.#minLeftOffset = undefined;
  }
}

export const contentAlignment = service(ContentAlignment);

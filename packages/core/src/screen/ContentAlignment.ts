import { viewport } from "@zorvy/graphics";
import { action, observable, service } from "@zorvy/signals";

/** The least room at each side of the pages, in pixels of the screen. */
export const PAGE_PADDING = 20;

/** Where the pages stand in the viewport: in the middle, or at the left when the pane is too narrow for that. */
export class ContentAlignment {
  @observable.ref accessor #defaultLeftOffset = 0;
  @observable.ref accessor #minLeftOffset: number | undefined;

  /** The room at the left that something else needs, such as a ruler. */
  get minLeftOffset(): number {
    return this.#minLeftOffset ?? this.#defaultLeftOffset;
  }

  get align(): "left" | "center" {
    return this.#centered < this.minLeftOffset + PAGE_PADDING ? "left" : "center";
  }

  /** Where the pages begin, from the left of all that scrolls. */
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

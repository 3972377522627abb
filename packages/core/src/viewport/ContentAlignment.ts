import { action, observable } from "@zorvy/signals";
import type { ScrollPane } from "./ScrollPane.ts";

/** The least room at each side of the pages, in pixels of the screen. */
export const PAGE_PADDING = 20;

/** Where the content stands in its pane: in the middle, or at the left when the pane is too narrow for that. */
export class ContentAlignment {
  @observable.ref accessor #defaultLeftOffset = 0;
  @observable.ref accessor #minLeftOffset: number | undefined;

  constructor(private readonly pane: Pick<ScrollPane, "viewport" | "contentFrame">) {}

  /** The room at the left that something else needs, such as a ruler. */
  get minLeftOffset(): number {
    return this.#minLeftOffset ?? this.#defaultLeftOffset;
  }

  get align(): "left" | "center" {
    return this.#centered < this.minLeftOffset + PAGE_PADDING ? "left" : "center";
  }

  /** Where the content begins, from the left of all that scrolls. */
  get left(): number {
    return this.align === "left" ? Math.max(this.minLeftOffset, 0) + PAGE_PADDING : this.#centered;
  }

  get #centered(): number {
    return (this.pane.viewport.width - this.pane.contentFrame.width) / 2;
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

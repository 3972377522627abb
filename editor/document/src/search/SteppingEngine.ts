import { logger } from "@zorvy/signals";
import type { ComparisonDirection, SearchController, SearchEngine } from "./SearchController.ts";

/**
 * Base class of the search engines. Each step compares the pattern with the text at the position, and returns how far
 * the position moves on.
 */
export abstract class SteppingEngine implements SearchEngine {
  protected pattern = "";
  protected controller: SearchController<unknown> | undefined;

  constructor(private readonly cmpDirection: ComparisonDirection) {}

  /** Prepares the data about the pattern that the steps use. */
  protected abstract preprocess(): void;
  /**
   * Records a match at the position if there is one. Returns the distance to the next position where a match can begin.
   */
  protected abstract step(text: SearchController<unknown>): number;

  setController(controller: SearchController<unknown>): void {
    this.controller = controller;
    controller.cmpDirection = this.cmpDirection;
  }

  setPattern(pattern: string): void {
    this.pattern = pattern;
    if (pattern && this.readyToSearch()) this.preprocess();
  }

  readyToSearch(): boolean {
    if (this.pattern && this.controller) return true;
    logger.error("Search engine is not initialized!!!", "service");
    return false;
  }

  search(): void {
    if (!this.readyToSearch()) return;
    const text = this.controller!;
    while (!text.isAtEnd() && text.keepSearching()) text.jumpForward(this.step(text));
    text.finish();
  }
}

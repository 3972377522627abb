import { logger } from "@zorvy/signals";
import { ComparisonDirection, type SearchController, type SearchEngine } from "./SearchController.ts";

/** Quick Search: after a mismatch, the character just behind the pattern says how far that can move on. */
export class QuickSearchEngine implements SearchEngine {
  #pattern = "";
  #badCharTable = new Map<string | undefined, number>();
  #controller: SearchController<unknown> | undefined;

  setController(controller: SearchController<unknown>): void {
    this.#controller = controller;
    controller.cmpDirection = ComparisonDirection.LeftToRight;
  }

  setPattern(pattern: string): void {
    this.#pattern = pattern;
    if (pattern.length > 1) this.preprocess();
  }

  readyToSearch(): boolean {
    if (this.#pattern && this.#controller) return true;
    logger.error("Search engine is not initialized!!!", "service");
    return false;
  }

  preprocess(): void {
    if (!this.readyToSearch()) return;
    const characters = this.#pattern.split("");
    this.#badCharTable = new Map(characters.map((character, at) => [character, characters.length - at]));
    this.#controller!.rightWindow = 1;
  }

  search(): void {
    if (!this.readyToSearch()) return;
    const text = this.#controller!;
    const step = this.#pattern.length > 1 ? this.#compareWindow : this.#compareCharacter;
    while (!text.isAtEnd() && text.keepSearching()) text.jumpForward(step.call(this, text));
    text.finish();
  }

  #compareCharacter(text: SearchController<unknown>): number {
    if (text.charAt(0) === this.#pattern) text.found();
    return 1;
  }

  #compareWindow(text: SearchController<unknown>): number {
    const pattern = this.#pattern;
    const { length } = pattern;
    let equal = 0;
    while (equal < length && text.charAt(equal) === pattern[equal]) equal++;
    if (equal < length) return this.#badCharTable.get(text.charAt(length)) ?? length + 1;
    text.found();
    return length;
  }
}

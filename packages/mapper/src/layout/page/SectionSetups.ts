import type { SectionNode } from "@zorvy/zizove";
import { isSameSectionSetup, readSectionSetup, type SectionSetup } from "./SectionSetup.ts";

/** The setups of sections. A setup remains the same object as long as its values are equal. */
export class SectionSetups {
  readonly #cache = new WeakMap<SectionNode, { setup: SectionSetup; pass: number }>();
  #pass = 0;

  /** Must be called if sections may have changed. */
  refresh(): void {
    this.#pass++;
  }

  /**
   * Returns the setup of a section. Must be called for sections in document order, because headers are inherited from
   * the previous section.
   */
  get(section: SectionNode): SectionSetup {
    const kept = this.#cache.get(section);
    if (kept?.pass === this.#pass) return kept.setup;
    const previous = section.effectivePrevSection;
    const read = readSectionSetup(section, previous && this.get(previous));
    const setup = kept && isSameSectionSetup(kept.setup, read) ? kept.setup : read;
    this.#cache.set(section, { setup, pass: this.#pass });
    return setup;
  }
}

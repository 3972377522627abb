import type { SectionNode } from "@zorvy/zizove";
import { isSameSetup, readSectionSetup, type SectionSetup } from "./SectionSetup.ts";

/** The setups of sections. One stays the same object as long as it says the same. */
export class SectionSetups {
  readonly #kept = new WeakMap<SectionNode, { setup: SectionSetup; pass: number }>();
  #pass = 0;

  /** Sections may have changed. */
  refresh(): void {
    this.#pass++;
  }

  /** Sections are asked for in their order, so that the one before, from which headers are inherited, is known. */
  get(section: SectionNode): SectionSetup {
    const kept = this.#kept.get(section);
    if (kept?.pass === this.#pass) return kept.setup;
    const previous = section.effectivePrevSection;
    const read = readSectionSetup(section, previous && this.get(previous));
    const setup = kept && isSameSetup(kept.setup, read) ? kept.setup : read;
    this.#kept.set(section, { setup, pass: this.#pass });
    return setup;
  }
}

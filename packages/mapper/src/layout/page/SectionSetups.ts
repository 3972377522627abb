import type { SectionNode } from "@zorvy/zizove";
import { readSectionSetup, type SectionSetup } from "./SectionSetup.ts";

/** The setups of sections. One stays the same object as long as it says the same. */
export class SectionSetups {
  readonly #kept = new WeakMap<SectionNode, { setup: SectionSetup; text: string; pass: number }>();
  #pass = 0;

  /** Sections may have changed. */
  refresh(): void {
    this.#pass++;
  }

  get(section: SectionNode): SectionSetup {
    const kept = this.#kept.get(section);
    if (kept?.pass === this.#pass) return kept.setup;
    const setup = readSectionSetup(section);
    const text = JSON.stringify(setup);
    const isSame = kept?.text === text;
    this.#kept.set(section, { setup: isSame ? kept.setup : setup, text, pass: this.#pass });
    return isSame ? kept.setup : setup;
  }
}

import type { FontString } from "@zorvy/zizove";
import type { LineLayout } from "../PageLayout.ts";
import { lookHeights } from "./lookHeights.ts";
import type { ParagraphFormat } from "./ParagraphFormat.ts";

/** A line of exact height has its baseline at this share of it. */
const EXACT_BASELINE = 0.8;

/** Word processors keep heights in whole twentieths of a point: only so do many lines add up to what they have there. */
const TWIPS = 15;

/** Gathers how high a line is from what stands in it. */
export class LineHeights {
  #ascent = 0;
  #descent = 0;
  /** From one baseline to the next, below this line's. */
  #below = 0;
  #pictures = 0;
  #seen: FontString | undefined;

  get hasText(): boolean {
    return this.#seen !== undefined;
  }

  addText(look: FontString): void {
    if (look === this.#seen) return;
    this.#seen = look;
    const { fontAscent, fontDescent, lineSpacing } = lookHeights(look);
    const ascent = Math.round(fontAscent * TWIPS);
    const descent = Math.round(fontDescent * TWIPS);
    const gap = Math.round((lineSpacing - fontAscent - fontDescent) * TWIPS);
    this.#ascent = Math.max(this.#ascent, ascent / TWIPS);
    this.#descent = Math.max(this.#descent, descent / TWIPS);
    this.#below = Math.max(this.#below, (descent + gap) / TWIPS);
  }

  addPicture(height: number): void {
    this.#pictures = Math.max(this.#pictures, height);
  }

  /** The height that the paragraph gives the line, and where in it the text stands. */
  apply({ line, lineRule }: ParagraphFormat): Pick<LineLayout, "height" | "baseline" | "ascent" | "descent"> {
    const ascent = this.#ascent;
    const descent = this.#descent;
    const above = Math.max(ascent, this.#pictures);
    const natural = above + this.#below;
    if (!line) return { height: natural, baseline: above, ascent, descent };
    if (lineRule === "exact") return { height: line, baseline: line * EXACT_BASELINE, ascent, descent };
    if (lineRule === "atLeast") {
      const height = Math.max(line, natural);
      return { height, baseline: above + height - natural, ascent, descent };
    }
    const text = (ascent + this.#below) * TWIPS;
    const added = (Math.floor((text * line) / 16 + 0.001) - text) / TWIPS;
    // Less than a whole line takes its share from above the text.
    return { height: natural + added, baseline: above + Math.min(0, added), ascent, descent };
  }
}

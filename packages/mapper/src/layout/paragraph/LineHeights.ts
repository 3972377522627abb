import type { FontString } from "@zorvy/zizove";
import type { EquationLayout } from "../PageLayout.ts";
import type { Line } from "./Line.ts";
import { measureTextHeights } from "./measureTextHeights.ts";
import { type ParagraphFormat, SINGLE_LINE } from "./ParagraphFormat.ts";

/** The position of the baseline in a line of exact height, as a fraction of the height. */
const EXACT_BASELINE = 0.8;

/**
 * The number of twips per pixel. Word processors round heights to twips, so the same rounding is needed for long texts
 * to match.
 */
const TWIPS = 15;

type Heights = Pick<Line, "height" | "baseline" | "ascent" | "descent" | "leading" | "step">;

/** Calculates the height of a line from its content. */
export class LineHeights {
  #ascent = 0;
  #descent = 0;
  /** The ascent including the line gap of the font. */
  #above = 0;
  #pictures = 0;
  #seen: FontString | undefined;

  addText(formatting: FontString): void {
    if (formatting === this.#seen) return;
    this.#seen = formatting;
    const { fontAscent, fontDescent, lineSpacing } = measureTextHeights(formatting);
    const gap = Math.round((lineSpacing - fontAscent - fontDescent) * TWIPS);
    const ascent = Math.round((fontAscent + Math.max(0, formatting.position)) * TWIPS);
    this.#ascent = Math.max(this.#ascent, ascent / TWIPS);
    this.#above = Math.max(this.#above, (ascent + gap) / TWIPS);
    this.#descent = Math.max(
      this.#descent,
      Math.round((fontDescent - Math.min(0, formatting.position)) * TWIPS) / TWIPS,
    );
  }

  addEquation({ ascent, descent }: EquationLayout): void {
    this.#ascent = Math.max(this.#ascent, ascent);
    this.#above = Math.max(this.#above, ascent);
    this.#descent = Math.max(this.#descent, descent);
  }

  addPicture(height: number): void {
    this.#pictures = Math.max(this.#pictures, height);
  }

  /**
   * Returns the height and baseline of the line according to the paragraph format. `isBare` must be true for a line
   * without text. A picture in it then extends down to the descent of the text.
   */
  apply(format: ParagraphFormat, isBare: boolean): Heights {
    const { line, lineRule, lineLayout, gridPitch } = format;
    const ascent = this.#ascent;
    const descent = this.#descent;
    if (lineRule === "exact" && !lineLayout) {
      return { height: line, baseline: line * EXACT_BASELINE, ascent, descent, leading: 0 };
    }
    const text = this.#above + descent;
    let baseline = Math.max(this.#above, this.#pictures);
    let height = isBare ? Math.max(text, this.#pictures) : baseline + descent;
    if (lineLayout) return this.#spaced({ height, baseline, ascent, descent, leading: 0 }, lineLayout);
    const onGrid = gridPitch ? Math.ceil(height / gridPitch - 0.001) * gridPitch : height;
    baseline += (onGrid - height) / 2;
    height = onGrid;
    if (lineRule === "atLeast") {
      const added = Math.max(0, line - height);
      return { height: height + added, baseline: baseline + added, ascent, descent, leading: 0 };
    }
    const added = gridPitch
      ? Math.max(0, (gridPitch * line) / SINGLE_LINE - height)
      : Math.floor((text * TWIPS * line) / SINGLE_LINE + 0.001) / TWIPS - text;
    // Line spacing below single reduces the space above the text.
    return {
      height: height + added,
      baseline: baseline + Math.min(0, added),
      ascent,
      descent,
      leading: Math.max(0, added),
    };
  }

  #spaced(content: Heights, layout: NonNullable<ParagraphFormat["lineLayout"]>): Heights {
    const { height, baseline } = content;
    if (layout.type === "proportional-leading") {
      const half = ((this.#above + this.#descent) * (layout.multiplier - 1)) / 2;
      return { ...content, height: height + 2 * half, baseline: baseline + half, leading: Math.max(0, half) };
    }
    // The picture would overlap the text above it.
    if (this.#pictures > this.#above) return content;
    // Centred in the step for the first line. `adjustToPreviousLine` adjusts all others.
    const step = layout.baselineStep;
    const top = (step - height) / 2;
    return { ...content, height: height + top, baseline: baseline + top, step };
  }
}

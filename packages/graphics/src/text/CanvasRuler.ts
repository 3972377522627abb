import { isBold, isItalic, type StyleKey } from "../fonts/catalogue/styleKey.ts";
import { findFaces } from "../fonts/faces/findFaces.ts";
import { fontRegistry } from "../fonts/registry/FontRegistry.ts";
import { buildFontString } from "../fonts/strings/buildFontString.ts";
import { catalogueHeight, type FamilyHeight } from "./FamilyHeight.ts";
import type { FontRuler } from "./FontRuler.ts";
import { prepareTextContext } from "./prepareTextContext.ts";

/** Large enough that rounding to whole pixels in some browsers doesn't matter. */
const SIZE = 1000;

/** Measures text with a canvas. Loads missing faces, and fires `familyChanged` when they have arrived. */
export class CanvasRuler implements FontRuler {
  readonly #context = document.createElement("canvas").getContext("2d")!;

  constructor() {
    prepareTextContext(this.#context);
  }

  get familyChanged() {
    return fontRegistry.familyLoaded;
  }

  measureWidth(family: string, key: StyleKey, text: string): number {
    const { width } = this.#measure(family, key, text);
    return (width / SIZE) * fontRegistry.getFont(family).stretch;
  }

  measureHeight(family: string): FamilyHeight {
    // Canvases don't provide the line gap. The catalogue contains it for the substitute families.
    const drawn = fontRegistry.getFont(family).isAvailable ? family : findFaces(family, "normal_400")[0]!.family;
    const known = catalogueHeight(drawn);
    if (known) return known;
    const metrics = this.#measure(family, "normal_400", "x");
    const ascent = metrics.fontBoundingBoxAscent / SIZE;
    const descent = metrics.fontBoundingBoxDescent / SIZE;
    return { ascent, descent, lineSpacing: ascent + descent };
  }

  #measure(family: string, key: StyleKey, text: string): TextMetrics {
    fontRegistry.loadFace(family, key);
    const style = isItalic(key) ? "italic" : "normal";
    const weight = isBold(key) ? "bold" : "normal";
    this.#context.font = buildFontString(family, SIZE, style, weight, "normal", true, true);
    return this.#context.measureText(text);
  }
}

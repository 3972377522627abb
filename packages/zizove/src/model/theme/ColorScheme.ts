/*
 * Holds the colours of a theme by slot and returns them, mixed with white or black on request.
 * Loaded data and edits both go through `setColor`, which makes the scheme the base of each colour
 * and disposes of the one it replaces.
 */
import { observable } from "@zorvy/signals";
import { formatHexColor, hexToRgb, hslToRgb, rgbToHex, rgbToHsl } from "@zorvy/utils";
import { BasedNode } from "../../common/BasedNode.ts";
import { collection } from "../../common/Collection.ts";
import { createNodeFromData, field, hasType, serialize } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { ColorValue } from "./ColorValue.ts";
import type { ThemeColors } from "./resolveColor.ts";

/** The colours of a theme by name: "dk1", "accent3", "hlink" and others. */
@registerNodeType
export class ColorScheme extends BasedNode implements ThemeColors {
  static override _typeName: string | undefined = "ColorScheme";

  @field @hasType("string") accessor name: string | undefined;

  readonly #colors = observable.map<string, ColorValue>(undefined, { deep: false });
  @serialize readonly collection = collection<string, ColorValue>({
    get: (slot) => this.#colors.get(slot),
    has: (slot) => this.#colors.has(slot),
    entries: () => this.#colors.entries(),
    set: (slot, color) => this.setColor(slot, createNodeFromData(color, ColorValue) as ColorValue),
    classOf: () => ColorValue,
  });

  /**
   * This is the live map and not a copy. Colours that refer to other slots look them up here.
   */
  get colors(): ReadonlyMap<string, ColorValue> {
    return this.#colors;
  }

  /** `tint` and `shade` are the proportions of the colour, from 0 to 1, when it is mixed with white or black. */
  getColor(slot: string, tint?: number, shade?: number): string | undefined {
    const color = this.#colors.get(slot)?.value;
    return color && applyShadeAndTint(color, tint, shade);
  }

  setColor(slot: string, color: ColorValue): this {
    const previous = this.#colors.get(slot);
    this.#colors.set(slot, color.setBase(this));
    // Setting the same colour again must not destroy it, as it is still in use.
    if (previous !== color) previous?.destroy();
    return this;
  }
}

function applyShadeAndTint(color: string, tint: number | undefined, shade: number | undefined): string {
  // Skips the conversion to HSL and back, which could change the colour through rounding.
  if (tint === undefined && shade === undefined) return color;
  const [hue, saturation, lightness] = rgbToHsl(...hexToRgb(color));
  // Works on a lightness from 0 to 100. A lightness of 40 with a tint of 0.5 becomes 20 + 50 = 70,
  // and a shade of 0.5 then halves it to 35.
  const tinted = tint === undefined ? lightness : lightness * tint + 100 * (1 - tint);
  return formatHexColor(rgbToHex(...hslToRgb(hue, saturation, tinted * (shade ?? 1))));
}

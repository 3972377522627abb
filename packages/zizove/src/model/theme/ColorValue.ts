import { clamp, formatHexColor, hslToRgb, presetColor, rgbToHex } from "@zorvy/utils";
import { BasedNode } from "../../common/BasedNode.ts";
import { field, hasType } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";

/** A colour of a theme, in one of six notations. Modifiers are kept in `unsupported`, and aren't applied. */
export abstract class ColorValue extends BasedNode {
  /** The colour as "#RRGGBB", or `undefined` if it isn't known. */
  abstract get value(): string | undefined;
}

@registerNodeType
export class SrgbColorValue extends ColorValue {
  static override _typeName: string | undefined = "SrgbColorValue";

  @field accessor val = "000000";

  get value(): string {
    return formatHexColor(this.val);
  }
}

/** A colour with red, green and blue as fractions of 1. */
@registerNodeType
export class ScrgbColorValue extends ColorValue {
  static override _typeName: string | undefined = "ScrgbColorValue";

  @field accessor r = 0;
  @field accessor g = 0;
  @field accessor b = 0;

  get value(): string {
    return formatHexColor(rgbToHex(channel(this.r), channel(this.g), channel(this.b)));
  }
}

function channel(fraction: number): number {
  return Math.trunc(clamp(fraction, 0, 1) * 255);
}

/** A system colour of the author's computer. */
@registerNodeType
export class SystemColorValue extends ColorValue {
  static override _typeName: string | undefined = "SystemColorValue";

  @field @hasType("string") accessor val: string | undefined;
  /** The value of the colour when the file was saved. */
  @field @hasType("string") accessor lastClr: string | undefined;

  get value(): string | undefined {
    return this.lastClr ? formatHexColor(this.lastClr) : undefined;
  }
}

@registerNodeType
export class PresetColorValue extends ColorValue {
  static override _typeName: string | undefined = "PresetColorValue";

  @field accessor val = "";

  get value(): string | undefined {
    return presetColor(this.val);
  }
}

/** A colour with the hue in 60,000ths of a degree, and saturation and lightness as fractions of 1. */
@registerNodeType
export class HslColorValue extends ColorValue {
  static override _typeName: string | undefined = "HslColorValue";

  @field accessor hue = 0;
  @field accessor sat = 0;
  @field accessor lum = 0;

  get value(): string {
    return formatHexColor(rgbToHex(...hslToRgb(this.hue / 60_000, this.sat * 100, this.lum * 100)));
  }
}

/** A reference to another colour of the theme. */
@registerNodeType
export class SchemeColorValue extends ColorValue {
  static override _typeName: string | undefined = "SchemeColorValue";

  @field accessor val = "";

  get value(): string | undefined {
    const colors = this.hasRoot ? this.root.theme?.colorScheme.colors : undefined;
    // Colours can refer to each other in a circle.
    const met = new Set<ColorValue>();
    let color: ColorValue | undefined = this;
    while (color instanceof SchemeColorValue) {
      if (met.has(color)) return undefined;
      met.add(color);
      color = colors?.get(color.val);
    }
    return color?.value;
  }
}

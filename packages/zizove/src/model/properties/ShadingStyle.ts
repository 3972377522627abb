import { formatHexColor, mixColors } from "@zorvy/utils";
import { field, hasType } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { resolveFill } from "../theme/resolveColor.ts";
import { Color } from "./Color.ts";

/** A background: a fill, and a pattern in the inherited colour. */
@registerNodeType
export class ShadingStyle extends Color {
  static override _typeName: string | undefined = "ShadingStyle";

  /** The pattern. "nil" means that there is no background. */
  @field accessor val = "clear";
  @field @hasType("string") accessor fill: string | undefined;
  @field @hasType("string") accessor themeFill: string | undefined;
  @field @hasType("string") accessor themeFillTint: string | undefined;
  @field @hasType("string") accessor themeFillShade: string | undefined;

  /** The colour of the fill, without the pattern. Ignores theme fills. */
  override get value(): string | undefined {
    return resolveFill(this);
  }

  /** The displayed background colour: the fill, mixed with the colour of the pattern in proportion to its density. */
  get displayedColor(): string | undefined {
    const share = coveredShare(this.val);
    if (!share) return this.value;
    return formatHexColor(mixColors(this.value ?? "#FFFFFF", super.value ?? "#000000", share));
  }
}

/**
 * Returns the fraction of the area that a pattern covers. The names of dotted patterns contain it; for stripes, it is
 * always a third.
 */
function coveredShare(pattern: string): number {
  if (/^(clear|nil|auto)?$/.test(pattern)) return 0;
  return pattern === "solid" ? 1 : Number(/^pct(\d\d?)$/.exec(pattern)?.[1] ?? 100 / 3) / 100;
}

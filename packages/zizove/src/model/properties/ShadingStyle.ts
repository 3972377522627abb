import { field } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { resolveFill } from "../colors/resolveColor.ts";
import { Color } from "./Color.ts";

/** A background: a fill, and a pattern whose colour is the inherited one. */
@registerNodeType
export class ShadingStyle extends Color {
  static override _typeName: string | undefined = "ShadingStyle";

  /** The pattern; "nil" means that there is no background. */
  @field accessor val = "clear";
  @field accessor fill: string | undefined;
  @field accessor themeFill: string | undefined;
  @field accessor themeFillTint: string | undefined;
  @field accessor themeFillShade: string | undefined;

  /** The colour of the fill. Patterns and theme fills are kept, but not drawn. */
  override get value(): string | undefined {
    return resolveFill(this);
  }
}

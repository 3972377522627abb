import { BasedNode } from "../../common/BasedNode.ts";
import { field, hasType } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { type ColorValues, resolveColor } from "../theme/resolveColor.ts";

/** A colour, given directly or as a theme colour. Files often contain both. */
@registerNodeType
export class Color extends BasedNode implements ColorValues {
  static override _typeName: string | undefined = "Color";

  /** Six hexadecimal digits, or "auto" for an automatic colour. */
  @field @hasType("string") accessor color: string | undefined;
  @field @hasType("string") accessor themeColor: string | undefined;
  @field @hasType("string") accessor themeTint: string | undefined;
  @field @hasType("string") accessor themeShade: string | undefined;

  /** The displayed colour as "#RRGGBB", or `undefined`. */
  get value(): string | undefined {
    return resolveColor(this, this.hasRoot ? this.root.theme?.colorScheme : null);
  }
}

import { BasedNode } from "../../common/BasedNode.ts";
import { field } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { type ColorValues, resolveColor } from "../theme/resolveColor.ts";

/** A colour given outright, by the document's theme, or both. */
@registerNodeType
export class Color extends BasedNode implements ColorValues {
  static override _typeName: string | undefined = "Color";

  /** Six hexadecimal digits, or "auto" for whatever suits the place. */
  @field accessor color: string | undefined;
  @field accessor themeColor: string | undefined;
  @field accessor themeTint: string | undefined;
  @field accessor themeShade: string | undefined;

  /** The colour that shows, as "#RRGGBB", or nothing. */
  get value(): string | undefined {
    return resolveColor(this, this.hasRoot ? this.root.theme?.colorScheme : null);
  }
}

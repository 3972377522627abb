import { BasedNode } from "../../common/BasedNode.ts";
import { field, hasType } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import type { LatentStyleDefaults } from "./latentStyles.ts";

/** How a built-in style appears in lists of styles if this differs from the defaults. */
@registerNodeType
export class LatentStyle extends BasedNode {
  static override _typeName: string | undefined = "LatentStyle";

  @field accessor name = "";
  @field @hasType("boolean") accessor locked: boolean | undefined;
  @field @hasType("number") accessor uiPriority: number | undefined;
  @field @hasType("boolean") accessor semiHidden: boolean | undefined;
  @field @hasType("boolean") accessor unhideWhenUsed: boolean | undefined;
  @field @hasType("boolean") accessor qFormat: boolean | undefined;

  /** Returns the own value of the style, or the default for all latent styles. */
  getProp<Key extends keyof LatentStyleDefaults>(key: Key): LatentStyleDefaults[Key] | undefined {
    const own = (this as Partial<LatentStyleDefaults>)[key];
    return own ?? (this.hasRoot ? this.root.latentStyles?.defaults[key] : undefined);
  }
}

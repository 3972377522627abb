import { BasedNode } from "../../common/BasedNode.ts";
import { field, hasType, serialize } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { OwnedNodes } from "../../common/OwnedNodes.ts";
import { LatentStyle } from "./LatentStyle.ts";
import { type LatentStyleDefaults, latentStyleDefaults } from "./latentStyles.ts";
import type { StyleClass } from "./StyleClass.ts";

/** How built-in styles appear in lists of styles, including those that the document doesn't define. */
@registerNodeType
export class DocLatentStyles extends BasedNode {
  static override _typeName: string | undefined = "DocLatentStyles";

  @field @hasType({ count: "number", uiPriority: "number" }) accessor defaults: LatentStyleDefaults = {
    ...latentStyleDefaults,
  };

  /** The styles with other values than the defaults, by name in lowercase. */
  readonly exceptionList = new OwnedNodes<string, LatentStyle>(
    this,
    () => LatentStyle,
    ({ name }) => name.toLowerCase(),
  );
  @serialize readonly collection = this.exceptionList.collection;

  get exceptions(): Iterable<LatentStyle> {
    return this.exceptionList.values();
  }

  getExceptionByName(name: string | undefined): LatentStyle | undefined {
    return name ? this.exceptionList.get(name.toLowerCase()) : undefined;
  }

  addException(exception: LatentStyle): this {
    this.exceptionList.add(exception);
    return this;
  }

  removeException(name: string): this {
    this.exceptionList.remove(name.toLowerCase());
    return this;
  }

  /** Returns a property of a style, or the latent value if the style doesn't set it. The style can be given by name. */
  getProp(styleOrName: StyleClass | string, property: keyof LatentStyleDefaults | "hidden"): boolean | number {
    const style = this.#resolve(styleOrName);
    const own = property === "count" ? undefined : style?.[property];
    if (own !== undefined) return own;
    if (property === "hidden") return false;
    const name = style?.name ?? (typeof styleOrName === "string" ? styleOrName : undefined);
    return this.getExceptionByName(name)?.getProp(property) ?? this.defaults[property];
  }

  /**
   * Whether lists of styles show the style. Some styles are only shown once they, or the heading style before them, are
   * used.
   */
  getVisibility(styleOrName: StyleClass | string): boolean {
    const style = this.#resolve(styleOrName);
    if (!style || this.getProp(style, "hidden")) return false;
    if (!this.getProp(style, "semiHidden")) return true;
    if (!this.getProp(style, "unhideWhenUsed")) return false;
    const previous = this.#resolve(previousHeadingName(style.name));
    return this.isUsed(style.styleId) || (previous !== undefined && this.isUsed(previous.styleId));
  }

  isUsed(styleId: string): boolean {
    return this.hasRoot && !!this.root.styles?.usedStyles.has(styleId);
  }

  #resolve(styleOrName: StyleClass | string | undefined): StyleClass | undefined {
    if (typeof styleOrName !== "string") return styleOrName;
    return this.hasRoot ? this.root.styles?.find(styleOrName) : undefined;
  }
}

/** Returns "heading 2" for "heading 3", or `undefined` if the name doesn't end with a number above 1. */
export function previousHeadingName(name: string | undefined): string | undefined {
  const [, heading, number] = /^(.*)\s(\d+)$/s.exec(name ?? "") ?? [];
  return Number(number) > 1 ? `${heading} ${Number(number) - 1}`.toLowerCase() : undefined;
}

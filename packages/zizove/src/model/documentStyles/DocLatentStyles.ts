import { action, ObservableSkipMap } from "@zorvy/signals";
import { BasedNode } from "../../common/BasedNode.ts";
import { type Collection, collection as keyedView } from "../../common/Collection.ts";
import { field, serialize, toNode } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { LatentStyle } from "./LatentStyle.ts";
import { type LatentStyleDefaults, latentStyleDefaults } from "./latentStyles.ts";
import type { StyleClass } from "./StyleClass.ts";

/** How the built-in styles appear in lists of styles, also those that the document doesn't define. */
@registerNodeType
export class DocLatentStyles extends BasedNode {
  static override _typeName: string | undefined = "DocLatentStyles";

  @field accessor defaults: LatentStyleDefaults = { ...latentStyleDefaults };

  /** The styles to which other values apply than the defaults, by their names in small letters. */
  readonly exceptionList = new ObservableSkipMap<string, LatentStyle>();

  @serialize readonly collection: Collection<string, LatentStyle> = keyedView({
    get: (name) => this.getExceptionByName(name),
    has: (name) => this.getExceptionByName(name) !== undefined,
    entries: () => this.exceptionList.entries(),
    set: (_name, exception) => this.addException(toNode(exception, LatentStyle) as LatentStyle),
    remove: (name) => this.removeException(name),
  });

  get exceptions(): Iterable<LatentStyle> {
    return this.exceptionList.values();
  }

  getExceptionByName(name: string | undefined): LatentStyle | undefined {
    return name ? this.exceptionList.get(name.toLowerCase()) : undefined;
  }

  @action
  addException(exception: LatentStyle): this {
    this.removeException(exception.name);
    this.exceptionList.set(exception.name.toLowerCase(), exception);
    exception.setBase(this);
    return this;
  }

  removeException(name: string): this {
    this.getExceptionByName(name)?.destroy();
    this.exceptionList.delete(name.toLowerCase());
    this.markChanged();
    return this;
  }

  /** A property of a style, which may be given by its name: its own, or the latent one. */
  getProp(styleOrName: StyleClass | string, property: keyof LatentStyleDefaults | "hidden"): any {
    const style = this.#resolve(styleOrName);
    const own = (style as any)?.[property];
    if (own !== undefined) return own;
    if (property === "hidden") return false;
    const name = style?.name ?? (typeof styleOrName === "string" ? styleOrName : undefined);
    return this.getExceptionByName(name)?.getProp(property) ?? this.defaults[property];
  }

  /** Whether lists of styles show the style. Some show once they are used, or once the one before them is. */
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

/** "heading 2" for "heading 3"; nothing for names that don't end in a number above 1. */
export function previousHeadingName(name: string | undefined): string | undefined {
  const [, heading, number] = /^(.*)\s(\d+)$/s.exec(name ?? "") ?? [];
  return Number(number) > 1 ? `${heading} ${Number(number) - 1}`.toLowerCase() : undefined;
}

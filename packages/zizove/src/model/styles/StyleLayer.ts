import { FontStringCache } from "../fonts/FontStringCache.ts";
import { mergeTabStops } from "./mergeTabStops.ts";

/** The groups of formatting that text inherits from its surroundings. */
export type InheritedGroup = "rPr" | "pPr";

/** A style, a list or a record of properties. `detail` selects the part that applies. */
export interface LayerSource {
  getCharStyle?(path: string, detail?: number): any;
  getParagraphStyle(path: string, detail?: number): any;
}

/**
 * The formatting that is shared by all nodes with the same inherited styles. Layers form a stack: the default
 * formatting of the document at the bottom, then the styles of a table, a paragraph and a run. Each property is looked
 * up only once per layer.
 *
 * A layer is valid until anything in a document changes. Code that caches one must check `isUnchangedSince`.
 */
export class StyleLayer {
  readonly #values = new Map<string, any>();
  readonly #above = new Map<LayerSource, Map<number, StyleLayer>>();
  readonly #group: InheritedGroup;
  readonly #source: LayerSource;
  readonly #detail: number;
  readonly #below: StyleLayer | undefined;

  /** The resolved formatting of the runs on this layer. */
  readonly fontStrings = new FontStringCache();

  constructor(group: InheritedGroup, source: LayerSource, detail = 0, below?: StyleLayer) {
    this.#group = group;
    this.#source = source;
    this.#detail = detail;
    this.#below = below;
  }

  get(path: string): any {
    let value = this.#values.get(path);
    if (value === undefined && !this.#values.has(path)) this.#values.set(path, (value = this.#lookUp(path)));
    return value;
  }

  #lookUp(path: string): any {
    const value =
      this.#group === "rPr"
        ? this.#source.getCharStyle!(path, this.#detail)
        : this.#source.getParagraphStyle(path, this.#detail);
    if (path === "tabs") return mergeTabStops(this.#below?.get(path), value);
    return value ?? this.#below?.get(path);
  }

  /** Returns the layer for a source on top of this one. */
  with(source: LayerSource | undefined, detail = 0): StyleLayer {
    if (!source) return this;
    let layers = this.#above.get(source);
    if (!layers) this.#above.set(source, (layers = new Map()));
    let layer = layers.get(detail);
    if (!layer) layers.set(detail, (layer = new StyleLayer(this.#group, source, detail, this)));
    return layer;
  }
}

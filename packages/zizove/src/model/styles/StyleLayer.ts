import { FontStrings } from "../fonts/FontStrings.ts";
import { mergeTabStops } from "./mergeTabStops.ts";

/** The groups of formatting that text inherits from everything around it. */
export type InheritedGroup = "rPr" | "pPr";

/** A style, a list, or a record of properties. `detail` says what part of it applies. */
export interface LayerSource {
  getCharStyle?(path: string, detail?: number): any;
  getParagraphStyle(path: string, detail?: number): any;
}

/**
 * What all places inherit that have the same styles around them. Layers lie upon each other: the document's defaults
 * at the bottom, above them the style of a table, of a paragraph, of a run. A property is looked up once for all places
 * that share the layer.
 *
 * A layer holds until something in the document changes; whoever keeps one asks `isQuietSince`.
 */
export class StyleLayer {
  readonly #values = new Map<string, any>();
  readonly #above = new Map<LayerSource, Map<number, StyleLayer>>();
  readonly #group: InheritedGroup;
  readonly #source: LayerSource;
  readonly #detail: number;
  readonly #below: StyleLayer | undefined;

  /** How texts are drawn that stand on this layer. */
  readonly fontStrings = new FontStrings();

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

  /** The layer that a source makes on this one. */
  with(source: LayerSource | undefined, detail = 0): StyleLayer {
    if (!source) return this;
    let layers = this.#above.get(source);
    if (!layers) this.#above.set(source, (layers = new Map()));
    let layer = layers.get(detail);
    if (!layer) layers.set(detail, (layer = new StyleLayer(this.#group, source, detail, this)));
    return layer;
  }
}

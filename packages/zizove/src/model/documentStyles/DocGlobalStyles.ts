import { AtomMap, AtomSet, action, GranularObservableSkipMap } from "@zorvy/signals";
import { type Collection, collection as keyedView } from "../../common/Collection.ts";
import { field, holds, nodeField, serialize, toNode } from "../../common/fields.ts";
import { isQuietSince, lookNow } from "../../common/modelClock.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import type { StyleGroup } from "../styles/InheritStyles.ts";
import { DocumentStyles } from "../styles/ParagraphStyles.ts";
import { type InheritedGroup, type LayerSource, StyleLayer } from "../styles/StyleLayer.ts";
import { TreeOwnStyle } from "../styles/TreeOwnStyle.ts";
import { buildStyleGraph } from "./buildStyleGraph.ts";
import { builtinDefaultStyles } from "./builtinDefaultStyles.ts";
import { StyleClass, type StyleKind } from "./StyleClass.ts";

const headingName = /\b(title|heading ?[1-9])\b/i;

const impliedByFiles: Record<string, unknown> = { sz: 10, "rFonts.value": "Times New Roman" };
const impliedSource: LayerSource = { getCharStyle: (path) => impliedByFiles[path], getParagraphStyle: () => undefined };

/** The styles of a document. Its own formatting is what holds where neither text nor styles say anything. */
@registerNodeType
export class DocGlobalStyles extends TreeOwnStyle<DocumentStyles> {
  static override _typeName: string | undefined = "DocGlobalStyles";

  @nodeField(() => DocumentStyles, { madeOnUse: true, destroysReplaced: true })
  override accessor ownStyles!: DocumentStyles;

  /** Whether the styles come from a file. Where that names no font or size, it means other ones than a new document. */
  @field @holds("boolean") accessor isFromFile: boolean | undefined;

  /** The styles by their ids, in the order of the ids. */
  readonly stylesList = new GranularObservableSkipMap<string, StyleClass>();
  /** The ids of the styles by their names and aliases in small letters. */
  readonly stylesListAlias = new AtomMap<string, string>();
  /** The ids of the styles that things of a kind have which name none. */
  readonly defaultStyles = new AtomMap<StyleKind, string>();
  /** The ids of the styles whose paragraphs are headings. */
  readonly headingStyles = new AtomSet<string>();

  @serialize readonly collection: Collection<string, StyleClass> = keyedView({
    get: (id) => this.getById(id),
    has: (key) => this.find(key) !== undefined,
    entries: () => this.stylesList.entries(),
    set: (_id, style) => this.addClass(toNode(style, StyleClass) as StyleClass),
    classOf: () => StyleClass,
    remove: (id) => this.removeClass(id),
  });

  #layers: { [Group in InheritedGroup]?: StyleLayer } = {};
  #seen = 0;

  /** The styles that wait for the document to bring its own. */
  readonly #builtins = new Set<StyleClass>();

  constructor({ withBuiltins = true } = {}) {
    super();
    if (!withBuiltins) return;
    for (const style of buildStyleGraph(builtinDefaultStyles).values()) this.#builtins.add(style);
    for (const style of this.#builtins) this.addClass(style);
  }

  /** A snapshot that lists styles lists them all. */
  static override create(snapshot: Snapshot): any {
    return new this({ withBuiltins: !snapshot.collection });
  }

  /** The ids of the styles that occur in the document. */
  get usedStyles(): ReadonlySet<string> {
    return (this.hasRoot && this.root.paragraphs?.usedStyles) || new Set();
  }

  getById(id: string | undefined): StyleClass | undefined {
    return id === undefined ? undefined : this.stylesList.get(id);
  }

  /** The style with this name or alias, in any case of letters, or else with this id. With a kind, the one of that. */
  find(key: string | undefined, kind?: StyleKind): StyleClass | undefined {
    if (key === undefined) return undefined;
    const name = key.toLowerCase();
    if (!kind) return this.getById(this.stylesListAlias.get(name) ?? key);
    const styles = [...this.stylesList.values()].filter(({ type }) => type === kind);
    return styles.find(({ names }) => names.includes(name)) ?? styles.find(({ styleId }) => styleId === key);
  }

  /** The style of everything of a kind that names none. */
  getDefault(kind: StyleKind): StyleClass | undefined {
    return this.getById(this.defaultStyles.get(kind));
  }

  /**
   * Adds a style. It takes the place of the one with its id, and of the built-in one with its name: styles that refer
   * to that one refer to it now. Other styles may have the same name; files tell them apart by their ids alone.
   */
  @action
  addClass(style: StyleClass): this {
    const { styleId } = style;
    const name = style.name?.toLowerCase();
    const namesake = this.find(name);
    const replaced = namesake && this.#builtins.has(namesake) && namesake !== style ? namesake : undefined;
    if (replaced) this.deleteClass(replaced);
    this.removeClass(styleId);

    this.stylesList.set(styleId, style);
    style.setBase(this);
    for (const key of style.names) if (!this.stylesListAlias.has(key)) this.stylesListAlias.set(key, styleId);
    if (name !== undefined && headingName.test(name)) this.headingStyles.add(styleId);
    if (style.default) {
      const previous = this.getDefault(style.type);
      if (previous) previous.default = undefined;
      this.defaultStyles.set(style.type, styleId);
    }
    if (replaced) this.updateDeps(replaced.styleId, styleId);
    return this;
  }

  @action
  removeClass(id: string): this {
    const style = this.getById(id);
    return style ? this.deleteClass(style) : this;
  }

  /** Takes a style out of the document. It stays usable, and can be added again. */
  @action
  deleteClass(style: StyleClass): this {
    const { styleId } = style;
    this.#builtins.delete(style);
    this.stylesList.delete(styleId);
    this.headingStyles.delete(styleId);
    for (const key of style.names) if (this.stylesListAlias.get(key) === styleId) this.stylesListAlias.delete(key);
    if (this.defaultStyles.get(style.type) === styleId) this.defaultStyles.delete(style.type);
    style.setBase(undefined);
    return this;
  }

  /** Makes the styles that refer to one id refer to another. */
  @action
  updateDeps(oldId: string, newId: string): this {
    if (oldId === newId) return this;
    for (const style of this.stylesList.values()) {
      for (const reference of ["basedOn", "link", "next"] as const) {
        if (style[reference] === oldId) style[reference] = newId;
      }
    }
    return this;
  }

  @action
  clear(): this {
    for (const style of [...this.stylesList.values()]) this.deleteClass(style);
    return this;
  }

  protected override findValue(group: StyleGroup, path: string): any {
    return this.ownStyles.lookUp(group, path);
  }

  override layer(group: InheritedGroup): StyleLayer {
    if (!isQuietSince(this.#seen)) this.#layers = {};
    const known = this.#layers[group];
    if (known) return known;
    this.#seen = lookNow();
    const implied = this.isFromFile ? new StyleLayer(group, impliedSource) : undefined;
    return (this.#layers[group] = new StyleLayer(group, this.ownStyles, 0, implied));
  }
}

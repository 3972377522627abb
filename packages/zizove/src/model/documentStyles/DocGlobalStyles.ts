import { AtomMap, AtomSet, action, GranularObservableSkipMap } from "@zorvy/signals";
import { type Collection, collection as keyedView } from "../../common/Collection.ts";
import { createNodeFromData, field, hasType, nodeField, serialize } from "../../common/fields.ts";
import { isUnchangedSince, takeTimestamp } from "../../common/modelClock.ts";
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

/**
 * The styles of a document. `ownStyles` has the default formatting, which applies where neither text nor styles set a
 * value.
 */
@registerNodeType
export class DocGlobalStyles extends TreeOwnStyle<DocumentStyles> {
  static override _typeName: string | undefined = "DocGlobalStyles";

  @nodeField(() => DocumentStyles, { madeOnUse: true, destroysReplaced: true })
  override accessor ownStyles!: DocumentStyles;

  /**
   * Whether the styles were read from a file. Files without a default font or size imply other values than those of new
   * documents.
   */
  @field @hasType("boolean") accessor isFromFile: boolean | undefined;

  /** The styles by id, sorted by id. */
  readonly stylesList = new GranularObservableSkipMap<string, StyleClass>();
  /** The ids of the styles by name and alias in lowercase. */
  readonly stylesListAlias = new AtomMap<string, string>();
  /** The ids of the default styles, by kind. */
  readonly defaultStyles = new AtomMap<StyleKind, string>();
  /** The ids of the heading styles. */
  readonly headingStyles = new AtomSet<string>();

  @serialize readonly collection: Collection<string, StyleClass> = keyedView({
    get: (id) => this.getById(id),
    has: (key) => this.find(key) !== undefined,
    entries: () => this.stylesList.entries(),
    set: (_id, style) => this.addClass(createNodeFromData(style, StyleClass) as StyleClass),
    classOf: () => StyleClass,
    remove: (id) => this.removeClass(id),
  });

  #layers: { [Group in InheritedGroup]?: StyleLayer } = {};
  #seen = 0;

  /** The built-in styles that the document hasn't replaced with its own yet. */
  readonly #builtins = new Set<StyleClass>();

  constructor({ withBuiltins = true } = {}) {
    super();
    if (!withBuiltins) return;
    for (const style of buildStyleGraph(builtinDefaultStyles).values()) this.#builtins.add(style);
    for (const style of this.#builtins) this.addClass(style);
  }

  /** A snapshot with styles contains all of them, so the built-in ones aren't added. */
  static override create(snapshot: Snapshot): any {
    return new this({ withBuiltins: !snapshot.collection });
  }

  get usedStyles(): ReadonlySet<string> {
    return (this.hasRoot && this.root.paragraphs?.usedStyles) || new Set();
  }

  getById(id: string | undefined): StyleClass | undefined {
    return id === undefined ? undefined : this.stylesList.get(id);
  }

  /**
   * Returns the style with this name or alias, ignoring case, or else with this id. With `kind`, only styles of this
   * kind are considered.
   */
  find(key: string | undefined, kind?: StyleKind): StyleClass | undefined {
    if (key === undefined) return undefined;
    const name = key.toLowerCase();
    if (!kind) return this.getById(this.stylesListAlias.get(name) ?? key);
    const styles = [...this.stylesList.values()].filter(({ type }) => type === kind);
    return styles.find(({ names }) => names.includes(name)) ?? styles.find(({ styleId }) => styleId === key);
  }

  getDefault(kind: StyleKind): StyleClass | undefined {
    return this.getById(this.defaultStyles.get(kind));
  }

  /**
   * Adds a style. It replaces the one with the same id, and the built-in one with the same name. Styles that refer to
   * the built-in one then refer to the new one. Several styles may have the same name, because files identify them only
   * by id.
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

  /** Removes a style from the document. It can be added again. */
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

  /** Changes all references between styles from one id to another. */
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
    if (!isUnchangedSince(this.#seen)) this.#layers = {};
    const known = this.#layers[group];
    if (known) return known;
    this.#seen = takeTimestamp();
    const implied = this.isFromFile ? new StyleLayer(group, impliedSource) : undefined;
    return (this.#layers[group] = new StyleLayer(group, this.ownStyles, 0, implied));
  }
}

import type { CssNode } from "css-tree";
import parse from "css-tree/parser";

/** Values by their lowercase property names. */
export type Declarations = ReadonlyMap<string, string>;

const unparsed = { parseValue: false, parseRulePrelude: false, parseAtrulePrelude: false } as const;

const sizeNames = ["xx-small", "x-small", "small", "medium", "large", "x-large", "xx-large"];
const browserSizes = [9, 10, 13, 16, 18, 24, 32].map((size) => `${size}px`);
/** Some office programs use other sizes for these keywords. */
const officeSizes = [7, 10, 12, 14, 18, 24, 36].map((size) => `${size}pt`);

/** Returns the program that has created an HTML document. */
export function htmlGeneratorOf(page: Document): string {
  return page.querySelector("meta[name=generator]")?.getAttribute("content") ?? "";
}

/** The rules of all `style` elements of an HTML document, without those for print and other media. */
export class StyleSheets {
  /** The list levels that word processors define with "@list", by list and level: "l0:level1". */
  readonly listLevels = new Map<string, Declarations>();
  readonly #bySelector = new Map<string, Map<string, string>>();
  /** A cache, because most elements of a document have the same style. */
  readonly #known = new Map<string, Declarations>();
  readonly #sizes: readonly string[];

  constructor(page: Document) {
    this.#sizes = /(Libre|Open)Office/.test(htmlGeneratorOf(page)) ? officeSizes : browserSizes;
    for (const { textContent, media } of page.querySelectorAll("style")) {
      if (media !== "print") for (const rule of childrenOf(textContent, "stylesheet")) this.#add(rule);
    }
  }

  /**
   * Returns the declarations for an element from the rules for its tag, classes and id, and from its `style` attribute.
   */
  declarationsOf(element: Element): Declarations {
    // Reads the attribute, because the `style` object drops properties that the browser doesn't support.
    const [tag, id, own] = [
      element.localName.toLowerCase(),
      element.id.toLowerCase(),
      element.getAttribute("style") ?? "",
    ];
    const key = [tag, element.className, id, own].join("|");
    let known = this.#known.get(key);
    if (!known) this.#known.set(key, (known = this.#read(element, tag, id, own)));
    return known;
  }

  #read({ classList }: Element, tag: string, id: string, own: string): Declarations {
    const classes = [...classList].map((name) => `.${name.toLowerCase()}`);
    const selectors = [tag, ...classes, ...classes.map((name) => tag + name), `#${id}`];
    const rules = selectors.map((selector) => this.#bySelector.get(selector));
    const declarations = new Map<string, string>();
    for (const rule of [...rules, declarationsAmong(childrenOf(own, "declarationList"))])
      for (const [property, value] of rule ?? []) setLast(declarations, property, value);
    const size = this.#sizes[sizeNames.indexOf(declarations.get("font-size")?.toLowerCase() ?? "")];
    return size ? declarations.set("font-size", size) : declarations;
  }

  #add(rule: CssNode): void {
    if ((rule.type !== "Rule" && rule.type !== "Atrule") || rule.prelude?.type !== "Raw" || !rule.block) return;
    const prelude = rule.prelude.value.toLowerCase();
    const declarations = declarationsAmong(rule.block.children.toArray());
    if (rule.type === "Atrule") {
      if (rule.name === "list") this.listLevels.set(prelude.trim(), declarations);
      return;
    }
    for (const selector of prelude.split(",").map((text) => text.trim())) {
      const known = this.#bySelector.get(selector) ?? new Map();
      for (const [property, value] of declarations) setLast(known, property, value);
      this.#bySelector.set(selector, known);
    }
  }
}

/** The last declaration wins between a shorthand and its parts, so the insertion order matters. */
function setLast(declarations: Map<string, string>, property: string, value: string): void {
  declarations.delete(property);
  declarations.set(property, value);
}

/** Parses CSS into rules or declarations. Returns an empty array if it is nested too deeply. */
function childrenOf(text: string, context: "stylesheet" | "declarationList"): CssNode[] {
  try {
    const tree = parse(text, { ...unparsed, context });
    return "children" in tree && tree.children ? tree.children.toArray() : [];
  } catch {
    return [];
  }
}

function declarationsAmong(nodes: readonly CssNode[]): Declarations {
  const declarations = new Map<string, string>();
  for (const node of nodes) {
    if (node.type !== "Declaration" || node.value.type !== "Raw") continue;
    const value = node.value.value.trim();
    if (value) setLast(declarations, node.property.toLowerCase(), value);
  }
  return declarations;
}

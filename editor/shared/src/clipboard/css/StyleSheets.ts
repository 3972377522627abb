import type { CssNode } from "css-tree";
import parse from "css-tree/parser";

/** The texts of values by their properties, which are in small letters. */
export type Declarations = ReadonlyMap<string, string>;

const unparsed = { parseValue: false, parseRulePrelude: false, parseAtrulePrelude: false } as const;

/** The rules of all `style` elements of a page. Those for print and other media don't count. */
export class StyleSheets {
  /** The levels that word processors define with "@list", by the list and the level: "l0:level1". */
  readonly listLevels = new Map<string, Declarations>();
  readonly #bySelector = new Map<string, Map<string, string>>();
  /** Pages say the same of most of their elements. */
  readonly #byAttribute = new Map<string, Declarations>();

  constructor(page: Document) {
    for (const { textContent, media } of page.querySelectorAll("style")) {
      if (media !== "print") for (const rule of childrenOf(textContent, "stylesheet")) this.#add(rule);
    }
  }

  /** What the rules for its tag, its classes and its id say of an element, and over that what it says itself. */
  declarationsOf(element: Element): Declarations {
    const tag = element.localName.toLowerCase();
    const classes = [...element.classList].map((name) => `.${name.toLowerCase()}`);
    const selectors = [tag, ...classes, ...classes.map((name) => tag + name), `#${element.id.toLowerCase()}`];
    // The element's `style` object drops the properties that the browser doesn't know.
    const text = element.getAttribute("style") ?? "";
    if (!this.#byAttribute.has(text))
      this.#byAttribute.set(text, declarationsAmong(childrenOf(text, "declarationList")));
    const rules = [...selectors.map((selector) => this.#bySelector.get(selector)), this.#byAttribute.get(text)];
    const declarations = new Map<string, string>();
    for (const rule of rules) for (const [property, value] of rule ?? []) setLast(declarations, property, value);
    return declarations;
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

/** The order of the properties says whether a shorthand or its parts count. */
function setLast(declarations: Map<string, string>, property: string, value: string): void {
  declarations.delete(property);
  declarations.set(property, value);
}

/** Parses a text into its rules or declarations. There are none in one that is nested too deeply to be read. */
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

import { VError } from "@zorvy/utils";
import { isDeclaration, NamespaceScope } from "./NamespaceScope.ts";
import {
  isPrefixList,
  type NamespaceContext,
  transitionalNamespace,
  transitionalRelationshipType,
} from "./namespaces.ts";
import type { OOJSON } from "./OOJSON.ts";
import { PackageNamespaces } from "./PackageNamespaces.ts";
import { type XmlHandler, XmlParser, XmlSyntaxError } from "./XmlParser.ts";

/**
 * The part has text beside elements, as web pages do. An element tree can't hold that, so the part must stay the bytes
 * that it is.
 */
export class MixedContentError extends VError {
  override name = "MixedContentError";
}

/** An attribute whose value lists prefixes, or names with prefixes. */
interface PrefixList {
  element: OOJSON;
  attribute: string;
  items: { prefix: string; isReplaced: boolean; text: string }[];
}

/** Reads the text of an XML part into an element tree with fixed prefixes. */
export class Xml2Json implements XmlHandler {
  private readonly parser = new XmlParser(this);
  private namespaces = new PackageNamespaces({});
  private scope = new NamespaceScope(this.namespaces);
  private readonly scopes: NamespaceScope[] = [];
  private element: OOJSON | undefined;
  private readonly parents: (OOJSON | undefined)[] = [];
  private root: OOJSON | undefined;
  /** The character data since the last tag, and whether some of it was written so that it can't be mere layout. */
  private characters = "";
  private areLiteral = false;
  private prefixLists: PrefixList[] = [];

  /**
   * Reads a whole part. Namespaces without a fixed prefix are added to the context. Throws an `XmlSyntaxError` or a
   * `MixedContentError`; there are no partial trees.
   */
  decode(text: string, context: NamespaceContext): OOJSON {
    this.reset(context);
    try {
      this.parser.parse(text);
      const { root } = this;
      if (!root) throw new XmlSyntaxError("Empty or damaged file");
      if (this.namespaces.replaced) for (const list of this.prefixLists) this.resolvePrefixList(list);
      makeTransitional(root);
      return root;
    } finally {
      this.reset({});
    }
  }

  startElement(written: string, names: readonly string[], values: readonly string[], count: number): void {
    this.endLayout();
    const scope = this.scope.enter(names, values, count);
    // An object that starts empty has room for a few members, so most elements are a single piece of memory.
    const element = {} as OOJSON;
    element.t_ = scope.element(written);
    for (let i = 0; i < count; i++) {
      const name = names[i]!;
      if (isDeclaration(name)) continue;
      const key = scope.attribute(name);
      if (element[key] !== undefined && Object.hasOwn(element, key)) {
        throw new XmlSyntaxError("Attribute {name} occurs twice", { additional: { name } });
      }
      const value = values[i]!;
      element[key] = value === "true" ? true : value === "false" ? false : value;
      if (isPrefixList(element.t_, key)) this.notePrefixList(element, key);
    }
    // A drawing names the namespace of its content, which has just become transitional.
    if (element.t_ === "a:graphicData" && element.uri) element.uri = transitionalNamespace(String(element.uri));
    this.parents.push(this.element);
    this.scopes.push(this.scope);
    this.element = element;
    this.scope = scope;
  }

  text(value: string, isLiteral: boolean): void {
    this.characters = this.characters === "" ? value : this.characters + value;
    this.areLiteral ||= isLiteral;
  }

  endElement(): void {
    const element = this.element!;
    if (element.c_ !== undefined) this.endLayout();
    else if (this.characters !== "") {
      if (this.areLiteral || !isLayout(this.characters) || element["xml:space"] === "preserve") {
        element.v_ = this.characters;
      }
      this.characters = "";
      this.areLiteral = false;
    }
    const parent = this.parents.pop();
    const scope = this.scopes.pop()!;
    if (scope !== this.scope) this.scope.leave();
    this.element = parent;
    this.scope = scope;
    if (parent === undefined) this.root = element;
    else if (parent.c_ === undefined) parent.c_ = [element];
    else parent.c_.push(element);
  }

  /** Forgets the white space between two tags; anything else there is mixed content. */
  private endLayout(): void {
    if (this.characters === "") return;
    // Office schemas know no text beside elements, so white space there is layout. In foreign ones a blank may separate
    // words, and only lines are certain to be layout.
    const name = this.element!.t_;
    const isForeign = name.startsWith("unk") || name.indexOf(":") <= 0;
    if (isForeign ? !isLayout(this.characters) : /[^ \t\r\n]/.test(this.characters)) {
      throw new MixedContentError("Element {name} has text beside elements", { additional: { name } });
    }
    this.characters = "";
    this.areLiteral = false;
  }

  /** Finds out what the prefixes in an attribute's value stand for here. */
  private notePrefixList(element: OOJSON, attribute: string): void {
    const items = String(element[attribute])
      .split(" ")
      .map((item) => {
        const [written = "", ...rest] = attribute === "mc:ProcessContent" ? item.split(":") : [item];
        const prefix = (written && this.namespaces.prefix(written)) || written;
        return { prefix, isReplaced: prefix !== written, text: [prefix, ...rest].join(":") };
      });
    this.prefixLists.push({ element, attribute, items });
  }

  /**
   * Puts the fixed prefixes into an attribute's value. Prefixes that may be ignored but are never used go, since they
   * could now be taken for others.
   */
  private resolvePrefixList({ element, attribute, items }: PrefixList): void {
    const kept = items.filter(
      ({ prefix, isReplaced }) => attribute !== "mc:Ignorable" || isReplaced || this.namespaces.used.has(prefix),
    );
    if (kept.length > 0) element[attribute] = kept.map(({ text }) => text).join(" ");
    else delete element[attribute];
  }

  private reset(context: NamespaceContext): void {
    this.namespaces = new PackageNamespaces(context);
    this.scope = new NamespaceScope(this.namespaces);
    this.scopes.length = 0;
    this.element = undefined;
    this.parents.length = 0;
    this.root = undefined;
    this.characters = "";
    this.areLiteral = false;
    this.prefixLists = [];
  }
}

/** What is only allowed in a strict part may not stand under transitional namespaces. */
function makeTransitional(root: OOJSON): void {
  for (const attribute of ["conformance", "w:conformance"]) if (root[attribute] === "strict") delete root[attribute];
  if (root.t_ === "s:workbook") {
    for (const child of root.c_ ?? []) if (child.t_ === "s:workbookPr") delete child.dateCompatibility;
  } else if (root.t_ === "rel:Relationships") {
    for (const child of root.c_ ?? []) child.Type = transitionalRelationshipType(String(child.Type));
  }
}

/** Whether a text is what lines and indents leave between tags. */
function isLayout(text: string): boolean {
  return text.charCodeAt(0) === 10 && /^[ \t\r\n]*$/.test(text);
}

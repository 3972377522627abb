import { VError } from "@zorvy/utils";
import {
  isPrefixList,
  type NamespaceContext,
  transitionalNamespace,
  transitionalRelationshipType,
} from "../names/namespaces.ts";
import type { OOJSON } from "../OOJSON.ts";
import { isDeclaration, NamespaceScope } from "./NamespaceScope.ts";
import { PackageNamespaces } from "./PackageNamespaces.ts";
import { type XmlHandler, XmlParser, XmlSyntaxError } from "./XmlParser.ts";

/**
 * The part has text beside elements that aren't of an office schema, as web pages do. An element tree can't hold that,
 * so the part must stay the bytes that it is.
 */
export class MixedContentError extends VError {
  override name = "MixedContentError";
}

/**
 * Reads the children of one element that would be too many for a tree. It is offered each of them, and each child of an
 * element that it took.
 */
export interface ContentReader {
  /** The name of the element, which is the root or one of its children. */
  readonly parent: string;
  /**
   * Returns whether it takes an element. The first `count` items of `keys` and `values` are its attributes; both arrays
   * are used again. An element that it doesn't take becomes a tree.
   */
  start(name: string, keys: readonly string[], values: readonly string[], count: number): boolean;
  /** The tree of an element that it didn't take, inside one that it took. */
  tree(element: OOJSON): void;
  /** The end of an element that it took, with the text since the last tag. */
  end(text: string): void;
}

/** Elements and attributes: about 3 GB of tree, which is what a process can hold. */
const MAX_NODES = 2 ** 25;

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
  private nodes = 0;
  private reader: ContentReader | undefined;
  /** The element whose children the reader is offered, and how many of the open elements it took. */
  private offering: OOJSON | undefined;
  private taken = 0;
  private readonly keys: string[] = [];
  private readonly values: string[] = [];

  /**
   * Reads a whole part. Namespaces without a fixed prefix are added to the context. Throws an `XmlSyntaxError` or a
   * `MixedContentError`; there are no partial trees.
   */
  decode(text: string, context: NamespaceContext, reader?: ContentReader): OOJSON {
    this.reset(context);
    this.reader = reader;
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
    this.scopes.push(this.scope);
    this.scope = scope;
    if (this.offering !== undefined && this.offering === this.element && this.offer(written, names, values, count))
      return;
    this.nodes += 1 + count;
    if (this.nodes > MAX_NODES) throw new XmlSyntaxError("Too many elements");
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
    if (this.parents.length < 2 && element.t_ === this.reader?.parent) this.offering = element;
    this.parents.push(this.element);
    this.element = element;
  }

  private offer(written: string, names: readonly string[], values: readonly string[], count: number): boolean {
    let offered = 0;
    for (let i = 0; i < count; i++) {
      if (isDeclaration(names[i]!)) continue;
      this.keys[offered] = this.scope.attribute(names[i]!);
      this.values[offered++] = values[i]!;
    }
    const isTaken = this.reader!.start(this.scope.element(written), this.keys, this.values, offered);
    if (isTaken) this.taken++;
    return isTaken;
  }

  text(value: string, isLiteral: boolean): void {
    this.characters = this.characters === "" ? value : this.characters + value;
    this.areLiteral ||= isLiteral;
  }

  endElement(): void {
    const element = this.element!;
    const scope = this.scopes.pop()!;
    if (scope !== this.scope) this.scope.leave();
    this.scope = scope;
    if (this.taken > 0 && element === this.offering) {
      this.taken--;
      this.reader!.end(this.characters);
      this.characters = "";
      this.areLiteral = false;
      return;
    }
    if (element.c_ !== undefined || element === this.offering) this.endLayout();
    else if (this.characters !== "") {
      if (this.areLiteral || !isLayout(this.characters) || element["xml:space"] === "preserve") {
        element.v_ = this.characters;
      }
      this.characters = "";
      this.areLiteral = false;
    }
    const parent = this.parents.pop();
    this.element = parent;
    if (parent === undefined) this.root = element;
    else if (this.taken > 0 && parent === this.offering) this.reader!.tree(element);
    else if (parent.c_ === undefined) parent.c_ = [element];
    else parent.c_.push(element);
  }

  /** Forgets the white space between two tags. Anything else there is mixed content. */
  private endLayout(): void {
    if (this.characters === "") return;
    // Office schemas know no text beside elements, so white space there is layout, and of what has strayed there the
    // last piece is kept. In foreign ones a blank may separate words, and only lines are certain to be layout.
    const name = this.element!.t_;
    const isForeign = name.startsWith("unk") || name.indexOf(":") <= 0;
    if (!isForeign) {
      if (/[^ \t\r\n]/.test(this.characters)) this.element!.v_ = this.characters;
    } else if (!isLayout(this.characters)) {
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
    this.nodes = 0;
    this.reader = this.offering = undefined;
    this.taken = 0;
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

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
 * The part has text between elements that aren't of an office schema, as in HTML. An element tree can't contain that,
 * so the part must be kept as bytes.
 */
export class MixedContentError extends VError {
  override name = "MixedContentError";
}

/**
 * Reads the children of one element, if there are too many for a tree. Receives each child, and the children of
 * elements that it has accepted.
 */
export interface ContentReader {
  /** The name of the element, which must be the root or one of its children. */
  readonly parent: string;
  /**
   * Returns whether the reader accepts an element; otherwise it is converted to a tree. The first `count` items
   * of `keys` and `values` are its attributes. Both arrays are reused for the next call.
   */
  start(name: string, keys: readonly string[], values: readonly string[], count: number): boolean;
  /** Called with the tree of an element that was not accepted, within an accepted one. */
  tree(element: OOJSON): void;
  /** Called at the end of an accepted element, with the text since the last tag. */
  end(text: string): void;
}

/** Maximum number of elements and attributes: about 3 GB, the memory limit of a process. */
const MAX_NODES = 2 ** 25;

/** An attribute whose value is a list of prefixes or qualified names. */
interface PrefixList {
  element: OOJSON;
  attribute: string;
  items: { prefix: string; isReplaced: boolean; text: string }[];
}

/** Converts the text of an XML part to an element tree with fixed prefixes. */
export class Xml2Json implements XmlHandler {
  private readonly parser = new XmlParser(this);
  private namespaces = new PackageNamespaces({});
  private scope = new NamespaceScope(this.namespaces);
  private readonly scopes: NamespaceScope[] = [];
  private element: OOJSON | undefined;
  private readonly parents: (OOJSON | undefined)[] = [];
  private root: OOJSON | undefined;
  /**
   * The character data since the last tag, and whether any of it was written as a reference or CDATA and so can't be
   * indentation.
   */
  private characters = "";
  private areLiteral = false;
  private prefixLists: PrefixList[] = [];
  private nodes = 0;
  private reader: ContentReader | undefined;
  /** The element whose children the reader receives, and the number of open elements that it has accepted. */
  private offering: OOJSON | undefined;
  private taken = 0;
  private readonly keys: string[] = [];
  private readonly values: string[] = [];

  /**
   * Reads a whole part. Adds namespaces without a fixed prefix to the context. Throws an `XmlSyntaxError` or a
   * `MixedContentError`.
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
    // An object literal without members has space for a few, so that most elements need only one allocation.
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
    // A drawing contains the namespace of its content as a value, which must be converted to the transitional form,
    // too.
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

  /** Discards the white space between two tags. Throws for other text in elements that aren't of an office schema. */
  private endLayout(): void {
    if (this.characters === "") return;
    // Office schemas have no text between elements, so white space there is indentation, and only the last piece of
    // misplaced text is kept. In other schemas, a space may separate words; only white space that begins with a line
    // break is certainly indentation.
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

  /** Resolves the prefixes in an attribute's value. */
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
   * Replaces the prefixes in an attribute's value by the fixed ones. Removes ignorable prefixes that are never used,
   * because they could now be mistaken for others.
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

/** Removes attributes that are only valid in strict parts. */
function makeTransitional(root: OOJSON): void {
  for (const attribute of ["conformance", "w:conformance"]) if (root[attribute] === "strict") delete root[attribute];
  if (root.t_ === "s:workbook") {
    for (const child of root.c_ ?? []) if (child.t_ === "s:workbookPr") delete child.dateCompatibility;
  } else if (root.t_ === "rel:Relationships") {
    for (const child of root.c_ ?? []) child.Type = transitionalRelationshipType(String(child.Type));
  }
}

/** Whether text is only a line break and indentation between tags. */
function isLayout(text: string): boolean {
  return text.charCodeAt(0) === 10 && /^[ \t\r\n]*$/.test(text);
}

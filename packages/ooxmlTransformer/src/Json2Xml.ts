/*
 * Turns a tree of elements into XML in two passes. The first notes the names of the whole tree,
 * because the namespace declarations are written on the root, before its descendants. The second
 * writes markup into an output buffer, which is emptied piece by piece. Both passes keep their own
 * stacks instead of recursing, so they can pause anywhere between elements and deep nesting
 * doesn't exhaust the call stack.
 */
import { VError } from "@zorvy/utils";
import { isPrefixList, type NamespaceContext } from "./namespaces.ts";
import type { OOJSON } from "./OOJSON.ts";
import { WrittenNames } from "./WrittenNames.ts";
import { XmlOutput } from "./XmlOutput.ts";

/** Elements that are looked through between two pauses: a few milliseconds' work. */
const NOTED_PER_STEP = 20_000;

/** Writes element trees as the text of XML parts. */
export class Json2Xml {
  constructor(private readonly reportUnknownPrefix: (prefix: string) => void) {}

  encode(root: OOJSON, context: NamespaceContext): string {
    const decoder = new TextDecoder();
    let text = "";
    // A piece may end in the middle of a multi-byte character; `stream` keeps its first bytes for
    // the next call.
    for (const piece of this.encodeDeferred(root, context)) text += decoder.decode(piece, { stream: true });
    return text;
  }

  /**
   * The UTF-8 bytes of a part, in pieces that take a few milliseconds each, some of them empty. Between two pieces other
   * work may run, but not change the tree.
   */
  *encodeDeferred(root: OOJSON, context: NamespaceContext): Generator<Uint8Array, void> {
    const names = new WrittenNames(context, this.reportUnknownPrefix);
    const pending = [root];
    while (pending.length > 0) {
      for (let count = 0; count < NOTED_PER_STEP && pending.length > 0; count++) {
        const element = pending.pop()!;
        names.note(element);
        // Children are pushed from last to first, so that they are popped, and their names noted,
        // in document order.
        for (let i = (element.c_?.length ?? 0) - 1; i >= 0; i--) pending.push(element.c_![i]!);
      }
      // An empty piece only gives the caller a chance to pause; nothing has been written yet.
      yield new Uint8Array();
    }
    // Must come after the first pass: the constructor already writes the root's start tag with the
    // declarations.
    const writer = new ElementWriter(root, names);
    while (writer.fillPiece()) yield* writer.output.take();
    yield* writer.output.take(true);
  }
}

/** An element whose children are being written. */
interface OpenElement {
  end: string;
  defaultNamespace: string;
  children: OOJSON[];
  /**
   * The index of the next child to write, which lets writing resume after a pause.
   */
  next: number;
}

class ElementWriter {
  readonly output = new XmlOutput();
  /**
   * The path from the root to the innermost element whose end tag is still due.
   */
  private readonly open: OpenElement[] = [];

  constructor(
    root: OOJSON,
    private readonly names: WrittenNames,
  ) {
    this.output.markup('<?xml version="1.0" encoding="UTF-8"?>');
    this.begin(root, "", names.declarations());
  }

  /** Goes on until a piece is full; false once everything is written. */
  fillPiece(): boolean {
    const { output, open } = this;
    // Checked only between elements, so a long text is written whole, even if the piece grows
    // beyond its usual size.
    while (!output.isReady) {
      const parent = open.at(-1);
      if (parent === undefined) return false;
      const child = parent.children[parent.next++];
      // Past the last child the index yields `undefined`, and the element is closed.
      if (child !== undefined) this.begin(child, parent.defaultNamespace);
      else {
        output.markup(parent.end);
        open.pop();
      }
    }
    return true;
  }

  private begin(element: OOJSON, outerNamespace: string, declarations?: [string, string][]): void {
    const { output, names } = this;
    const { start, end, defaultNamespace = outerNamespace } = names.element(element.t_);
    output.markup(start);
    // `xmlns` is written only where the default namespace changes; children inherit it through
    // `OpenElement`.
    if (defaultNamespace !== outerNamespace) this.attribute(' xmlns="', defaultNamespace);
    for (const [prefix, namespace] of declarations ?? []) this.attribute(` xmlns:${prefix}="`, namespace);
    for (const key in element) {
      if (key === "t_" || key === "v_" || key === "c_") continue;
      const markup = names.attribute(key);
      const value = element[key];
      // Empty markup from the names leaves the attribute out, as does an undefined value.
      if (markup === "" || value === undefined) continue;
      this.attribute(markup, isPrefixList(element.t_, key) ? names.prefixList(String(value)) : asText(value, key));
    }
    const { v_: text, c_: children } = element;
    const hasChildren = children !== undefined && children.length > 0;
    // An empty string counts as no text, so such an element closes itself and never gets onto the
    // stack.
    if (!text && !hasChildren) {
      output.markup("/>");
      return;
    }
    output.markup(">");
    if (text) output.content(text);
    // With children, the end tag waits until `fillPiece` has written the last of them.
    if (hasChildren) this.open.push({ end, defaultNamespace, children, next: 0 });
    else output.markup(end);
  }

  private attribute(markup: string, value: string): void {
    this.output.markup(markup);
    this.output.attributeValue(value);
    this.output.markup('"');
  }
}

function asText(value: unknown, attribute: string): string {
  if (typeof value === "string") return value;
  if (typeof value === "boolean" || typeof value === "number") return String(value);
  // Objects and null end up here, since their string form would be meaningless in the file.
  throw new VError("Attribute {attribute} has no text", { additional: { attribute, value } });
}

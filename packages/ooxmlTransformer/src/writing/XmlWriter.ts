import { VError } from "@zorvy/utils";
import { isPrefixList } from "../names/namespaces.ts";
import type { EncodedElement, OOJSON } from "../OOJSON.ts";
import type { WrittenNames } from "./WrittenNames.ts";
import type { XmlOutput } from "./XmlOutput.ts";

/** Writes elements tag by tag. Names must have their fixed prefixes, and `names` must already contain all of them. */
export class XmlWriter {
  /** The end tags of the open elements, and the default namespace inside each. */
  private readonly ends: string[] = [];
  private readonly namespaces = [""];
  private isInStartTag = false;

  constructor(
    private readonly output: XmlOutput,
    private readonly names: WrittenNames,
  ) {}

  /** Opens an element. Must be followed by its attributes, then its text or children, then `close`. */
  open(name: string): void {
    this.endStartTag();
    // The root element declares all prefixes.
    const declarations = this.ends.length === 0 ? this.names.declarations() : undefined;
    const outer = this.namespaces[this.ends.length]!;
    const { start, end, defaultNamespace = outer } = this.names.element(name);
    this.output.markup(start);
    if (defaultNamespace !== outer) this.quoted(' xmlns="', defaultNamespace);
    if (declarations) for (const [prefix, namespace] of declarations) this.quoted(` xmlns:${prefix}="`, namespace);
    this.namespaces[this.ends.push(end)] = defaultNamespace;
    this.isInStartTag = true;
  }

  attribute(key: string, value: string): void {
    const markup = this.names.attribute(key);
    if (markup !== "") this.quoted(markup, value);
  }

  text(value: string): void {
    if (value === "") return;
    this.endStartTag();
    this.output.content(value);
  }

  close(): void {
    const end = this.ends.pop()!;
    this.output.markup(this.isInStartTag ? "/>" : end);
    this.isInStartTag = false;
  }

  /** Opens an element of a tree and writes its attributes and text. */
  begin(element: OOJSON): void {
    this.open(element.t_);
    this.attributesOf(element);
    if (element.v_) this.text(element.v_);
  }

  attributesOf(element: OOJSON): void {
    for (const key in element) {
      if (key === "t_" || key === "v_" || key === "c_") continue;
      const markup = this.names.attribute(key);
      const value = element[key];
      if (markup === "" || value === undefined) continue;
      this.quoted(markup, isPrefixList(element.t_, key) ? this.names.prefixList(String(value)) : asText(value, key));
    }
  }

  /** Writes a whole element that `ElementEncoder` has encoded. */
  encoded({ bytes }: EncodedElement): void {
    this.endStartTag();
    this.output.bytes(bytes);
  }

  /** Writes a small tree without pauses. */
  tree(element: OOJSON): void {
    if (element.__encoded) {
      this.encoded(element.__encoded);
      return;
    }
    this.begin(element);
    for (const child of element.c_ ?? []) this.tree(child);
    this.close();
  }

  private endStartTag(): void {
    if (this.isInStartTag) this.output.markup(">");
    this.isInStartTag = false;
  }

  private quoted(markup: string, value: string): void {
    this.output.markup(markup);
    this.output.attributeValue(value);
    this.output.markup('"');
  }
}

function asText(value: unknown, attribute: string): string {
  if (typeof value === "string") return value;
  if (typeof value === "boolean" || typeof value === "number") return String(value);
  throw new VError("Attribute {attribute} has no text", { additional: { attribute, value } });
}

import { VError } from "@zorvy/utils";

/** The text isn't well-formed XML. */
export class XmlSyntaxError extends VError {
  override name = "XmlSyntaxError";
}

/** Receives the tags and text of a document, in document order. */
export interface XmlHandler {
  /**
   * Called for a start tag. The first `count` items of `names` and `values` are its attributes as written,
   * including namespace declarations. Both arrays are reused for the next tag.
   */
  startElement(name: string, names: readonly string[], values: readonly string[], count: number): void;
  /**
   * Called for character data. `literal` means that it was written as a reference or CDATA section and so can't be
   * indentation.
   */
  text(value: string, literal: boolean): void;
  endElement(): void;
}

const TAB = 9;
const LINE_FEED = 10;
const CARRIAGE_RETURN = 13;
const SPACE = 32;
const EXCLAMATION_MARK = 33;
const DOUBLE_QUOTE = 34;
const AMPERSAND = 38;
const APOSTROPHE = 39;
const SLASH = 47;
const LESS_THAN = 60;
const EQUALS = 61;
const GREATER_THAN = 62;
const QUESTION_MARK = 63;

/** Real documents stay far below this limit, so that trees can be processed recursively. */
const MAX_DEPTH = 1000;

const entities = new Map(Object.entries({ lt: "<", gt: ">", amp: "&", quot: '"', apos: "'" }));
const forbidden = /[\0-\x08\x0b\x0c\x0e-\x1f\ufffe\uffff]/;

/**
 * A strict parser for the parts of office packages. Ignores document types, so that no entities are expanded and no
 * files loaded. All returned strings are copies, which don't keep the whole text in memory.
 */
export class XmlParser {
  private text = "";
  private position = 0;
  private readonly open: string[] = [];
  private readonly names: string[] = [];
  private readonly values: string[] = [];
  private hasRoot = false;

  constructor(private readonly handler: XmlHandler) {}

  /** Parses a whole text. Throws an `XmlSyntaxError` at the first error. */
  parse(text: string): void {
    this.text = text;
    this.position = 0;
    this.open.length = 0;
    this.hasRoot = false;
    try {
      const fault = forbidden.exec(text);
      if (fault) this.fail("Forbidden character", fault.index);
      this.parseContent();
    } finally {
      this.text = "";
    }
  }

  private parseContent(): void {
    const { text, open } = this;
    for (;;) {
      const tag = text.indexOf("<", this.position);
      if (tag !== this.position) this.characterData(tag < 0 ? text.length : tag);
      if (tag < 0) break;
      switch (text.charCodeAt(tag + 1)) {
        case SLASH:
          this.endTag(tag);
          break;
        case QUESTION_MARK:
          this.position = this.endOf("?>", tag + 2);
          break;
        case EXCLAMATION_MARK:
          this.declaration(tag);
          break;
        default:
          if (open.length === 0 && this.hasRoot) this.fail("Second root element", tag);
          this.startTag(tag);
      }
    }
    const unclosed = open.at(-1);
    if (unclosed !== undefined) this.fail(`Element "${shortened(unclosed)}" is never closed`, text.length);
  }

  private startTag(tag: number): void {
    const { text, names, values, open } = this;
    let at = endOfName(text, tag + 1);
    const name = text.substring(tag + 1, at);
    let count = 0;
    let closed = false;
    for (;;) {
      const gap = at;
      let code = text.charCodeAt(at);
      while (isSpace(code)) code = text.charCodeAt(++at);
      if (code === GREATER_THAN) break;
      if (code === SLASH && text.charCodeAt(at + 1) === GREATER_THAN) {
        closed = true;
        at++;
        break;
      }
      if (at === gap) this.fail(`Malformed tag "${shortened(name)}"`, at);
      const start = at;
      at = endOfName(text, at);
      names[count] = text.substring(start, at);
      while (isSpace(text.charCodeAt(at))) at++;
      if (text.charCodeAt(at) !== EQUALS) this.fail(`Attribute without a value in "${shortened(name)}"`, at);
      do at++;
      while (isSpace(text.charCodeAt(at)));
      at = this.attributeValue(at, count++);
    }
    this.position = at + 1;
    this.hasRoot = true;
    this.handler.startElement(name, names, values, count);
    if (closed) this.handler.endElement();
    else if (open.push(name) > MAX_DEPTH) this.fail("Elements are nested too deeply", tag);
  }

  /** Stores the value that begins with the quote at an index. Returns the index after its end. */
  private attributeValue(quoteAt: number, index: number): number {
    const { text } = this;
    const quote = text.charCodeAt(quoteAt);
    if (quote !== DOUBLE_QUOTE && quote !== APOSTROPHE) this.fail("Attribute value without quotes", quoteAt);
    let at = quoteAt + 1;
    let plain = true;
    for (let code = text.charCodeAt(at); code !== quote; code = text.charCodeAt(++at)) {
      if (code === LESS_THAN || at >= text.length) this.fail("Attribute value is never closed", quoteAt);
      if (code === AMPERSAND || code < SPACE) plain = false;
    }
    const value = text.substring(quoteAt + 1, at);
    // White space characters in attribute values become spaces. Only references can represent line breaks and tabs.
    this.values[index] = plain ? detached(value) : this.resolved(value.replace(/\r\n|[\t\n\r]/g, " "), quoteAt);
    return at + 1;
  }

  private endTag(tag: number): void {
    const { text, open } = this;
    const name = open.pop();
    if (name === undefined) this.fail("Unable to close the tag", tag);
    let at = tag + 2 + name.length;
    while (isSpace(text.charCodeAt(at))) at++;
    if (!text.startsWith(name, tag + 2) || text.charCodeAt(at) !== GREATER_THAN) {
      this.fail(`Element "${shortened(name)}" is closed by another tag`, tag);
    }
    this.position = at + 1;
    this.handler.endElement();
  }

  private characterData(end: number): void {
    const start = this.position;
    let value = this.text.substring(start, end);
    this.position = end;
    if (this.open.length === 0) {
      if (!/^[ \t\r\n]*$/.test(value)) this.fail("Text outside the root element", start);
      return;
    }
    if (value.includes("\r")) value = value.replace(/\r\n?/g, "\n");
    const literal = value.includes("&");
    this.handler.text(literal ? this.resolved(value, start) : detached(value), literal);
  }

  private declaration(tag: number): void {
    const { text, open } = this;
    if (text.startsWith("<!--", tag)) {
      this.position = this.endOf("-->", tag + 4);
    } else if (text.startsWith("<![CDATA[", tag)) {
      if (open.length === 0) this.fail("Text outside the root element", tag);
      this.position = this.endOf("]]>", tag + 9);
      const value = text.substring(tag + 9, this.position - 3);
      this.handler.text(detached(value.replace(/\r\n?/g, "\n")), true);
    } else if (text.startsWith("<!DOCTYPE", tag) && open.length === 0) {
      this.skipDocumentType(tag);
    } else this.fail("Malformed declaration", tag);
  }

  /**
   * Skips a document type declaration. Throws if it contains declarations, which are never needed and could be
   * malicious.
   */
  private skipDocumentType(tag: number): void {
    this.position = this.endOf(">", tag);
    const subset = this.text.indexOf("[", tag);
    if (subset >= 0 && subset < this.position) this.fail("Document type with declarations", subset);
  }

  /** Replaces the references in a text by their characters. */
  private resolved(value: string, position: number): string {
    return value.replace(/&([^;&<\s]*)(;?)/g, (reference, name: string, end) => {
      const character = end && (name.startsWith("#") ? characterOf(name) : entities.get(name));
      return character || this.fail(`Unknown reference "${shortened(reference)}"`, position);
    });
  }

  private endOf(mark: string, from: number): number {
    const at = this.text.indexOf(mark, from);
    return at < 0 ? this.fail("Text ends too early", from) : at + mark.length;
  }

  private fail(problem: string, position: number): never {
    let line = 1;
    for (let at = this.text.indexOf("\n"); at >= 0 && at < position; at = this.text.indexOf("\n", at + 1)) line++;
    throw new XmlSyntaxError(`${problem} (line ${line}, character ${position})`);
  }
}

/**
 * Returns a copy of the string, because a substring would keep the whole text in memory. Short substrings are copies
 * already.
 */
function detached(value: string): string {
  return value.length < 13 ? value : ` ${value}`.slice(1);
}

function isSpace(code: number): boolean {
  return code === SPACE || code === LINE_FEED || code === TAB || code === CARRIAGE_RETURN;
}

function endOfName(text: string, start: number): number {
  let at = start;
  // After the end of the text, the code is NaN, which also ends the loop.
  for (let code = text.charCodeAt(at); code > SPACE; code = text.charCodeAt(++at)) {
    if (code === GREATER_THAN || code === EQUALS || code === SLASH || code === LESS_THAN) break;
  }
  return at;
}

function characterOf(reference: string): string | undefined {
  const code = /^#\d+$/.test(reference)
    ? Number(reference.slice(1))
    : /^#x[\da-f]+$/i.test(reference)
      ? Number.parseInt(reference.slice(2), 16)
      : Number.NaN;
  if (!(code > 0 && code <= 0x10ffff) || (code >= 0xd800 && code < 0xe000)) return undefined;
  const character = String.fromCodePoint(code);
  return forbidden.test(character) ? undefined : character;
}

function shortened(name: string): string {
  return name.length > 40 ? `${name.slice(0, 40)}…` : name;
}

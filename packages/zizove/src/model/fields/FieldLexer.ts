/*
 * Cuts the text of an instruction into tokens on demand, in a single forward pass. Each call skips
 * white space, notes the position, reads one token and notes the position again. All reading goes
 * through one shared offset that only grows, which lets line and column be tracked incrementally.
 * No input is rejected here: characters that fit no pattern become "UNKNOWN" tokens, and the
 * parser decides what to do with them.
 */
import type { Position } from "./FieldSyntax.ts";

const OPERATORS = {
  "=": "EQ",
  "<>": "NE",
  "<": "LT",
  "<=": "LE",
  ">": "GT",
  ">=": "GE",
  "(": "LPAREN",
  ")": "RPAREN",
  ",": "COMMA",
  ";": "SEMI",
  ":": "COLON",
  "+": "PLUS",
  "-": "MINUS",
  "*": "STAR",
  "/": "SLASH",
  "%": "PERCENT",
  "^": "CARET",
  "\\": "BACKSLASH",
} as const;

export type TokenKind = "EOF" | "NUMBER" | "IDENT" | "STRING" | "UNKNOWN" | (typeof OPERATORS)[keyof typeof OPERATORS];

export interface Token {
  readonly kind: TokenKind;
  /** The text of the token; for a quoted string, its content without quotes. Empty for "EOF". */
  readonly value: string;
  readonly start: Position;
  readonly end: Position;
}

const SPACE = /[ \t\r\n\f]*/y;
const NUMBER = /(?:\d|\.(?=\d))\d*(?:\.\d*)?/y;
/**
 * Hyphens and dots continue a name, so `A1-B1` is one token but `A1 - B1` is three. Names must
 * start with an ASCII letter, "_", "$" or "."; other letters become "UNKNOWN" tokens, one per
 * UTF-16 unit.
 */
const IDENT = /[A-Za-z_$.][\w$.-]*/y;
const OPERATOR = /<[>=]?|>=?|[=(),;:+\-*/%^\\]/y;

/** Splits a field instruction into tokens. */
export class FieldLexer {
  readonly #text: string;
  #offset = 0;
  #line = 1;
  #lineStart = 0;
  #lineEnd: number;

  constructor(text: string) {
    this.#text = text;
    this.#lineEnd = text.indexOf("\n");
  }

  /** Returns the next token. After the last one, always returns "EOF". */
  next(): Token {
    this.#match(SPACE);
    const start = this.#position();
    const { kind, value } = this.#read();
    return { kind, value, start, end: this.#position() };
  }

  #read(): Pick<Token, "kind" | "value"> {
    if (this.#offset === this.#text.length) return { kind: "EOF", value: "" };
    if (this.#text[this.#offset] === '"') return { kind: "STRING", value: this.#readString() };
    const operator = this.#match(OPERATOR);
    if (operator) return { kind: OPERATORS[operator as keyof typeof OPERATORS], value: operator };
    const number = this.#match(NUMBER);
    if (number) return { kind: "NUMBER", value: number };
    const name = this.#match(IDENT);
    if (name) return { kind: "IDENT", value: name };
    return { kind: "UNKNOWN", value: this.#text[this.#offset++]! };
  }

  /**
   * Reads a string up to its closing quote or, without one, to the end of the text. `\"`, `""` and `\\` are escape
   * sequences.
   */
  #readString(): string {
    const text = this.#text;
    let value = "";
    let from = ++this.#offset;
    for (; this.#offset < text.length; this.#offset++) {
      const character = text[this.#offset];
      const following = text[this.#offset + 1];
      const escaped =
        character === "\\" ? following === '"' || following === "\\" : character === '"' && following === '"';
      if (escaped) {
        value += text.slice(from, this.#offset);
        // Skips the escaping character and starts the next slice at the escaped one, which the
        // loop then steps over without testing it. `"a""b"` thus yields `a"b`. A backslash before
        // any other character stays in the value.
        from = ++this.#offset;
      } else if (character === '"') {
        return value + text.slice(from, this.#offset++);
      }
    }
    return value + text.slice(from);
  }

  #match(pattern: RegExp): string {
    // The sticky patterns are shared by all lexers, so their position must be set before each use.
    // No match gives an empty string and leaves the offset unchanged.
    pattern.lastIndex = this.#offset;
    const [found = ""] = pattern.exec(this.#text) ?? [];
    this.#offset += found.length;
    return found;
  }

  #position(): Position {
    while (this.#lineEnd >= 0 && this.#lineEnd < this.#offset) {
      this.#line++;
      this.#lineStart = this.#lineEnd + 1;
      this.#lineEnd = this.#text.indexOf("\n", this.#lineStart);
    }
    return { offset: this.#offset, line: this.#line, column: this.#offset - this.#lineStart + 1 };
  }
}

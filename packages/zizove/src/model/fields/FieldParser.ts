/*
 * Builds a syntax tree from the lexer's tokens by recursive descent. An instruction takes one of
 * three forms: a formula after "=", an IF with a condition and two clauses, or a named field with
 * its arguments; switches come last in each. Expressions descend from an optional comparison
 * through the binary levels to signs and single operands, whereas plain text is joined from words.
 * The methods share one lookahead token, so the parts must be read in source order. Input after
 * the instruction isn't rejected here but remains in `next`.
 */
import { VError } from "@zorvy/utils";
import type { FieldLexer, Token, TokenKind } from "./FieldLexer.ts";
import { FieldParseError } from "./FieldParseError.ts";
import type {
  BinaryExpr,
  Comparison,
  ConditionNode,
  ExpressionNode,
  FieldArg,
  FieldNode,
  FormulaNode,
  IfNode,
  Position,
  SwitchNode,
  TextLiteral,
} from "./FieldSyntax.ts";
import { argumentCounts, CONDITIONAL_FIELDS, missingArgumentMessage, OPERAND_FIELDS } from "./fieldArguments.ts";

/**
 * "EQ" is missing because `#binary` already consumes it at the lowest level. `1+2=3` becomes
 * `(1+2)=3` there, and `#condition` sees no comparison.
 */
const COMPARISONS: ReadonlySet<TokenKind> = new Set(["NE", "LT", "LE", "GT", "GE"]);

/** Binary operators by precedence, lowest first. "=" is one of them, and returns 1 or 0. */
const BINARY_LEVELS: readonly ReadonlySet<TokenKind>[] = [
  new Set(["PLUS", "MINUS", "EQ"]),
  new Set(["STAR", "SLASH", "PERCENT"]),
  new Set(["CARET"]),
];

const WORDS: ReadonlySet<TokenKind> = new Set(["IDENT", "NUMBER", "UNKNOWN"]);
/**
 * A minus sign is allowed in the argument of a switch, so that `\o 1-3` gives the argument "1-3"
 * without quotes. In field arguments and IF clauses, a separate minus sign ends the text.
 */
const SWITCH_WORDS: ReadonlySet<TokenKind> = new Set([...WORDS, "MINUS"]);

const CELL = /^[A-Za-z]{1,3}\d+$/;

/** Parses one instruction into a syntax tree, with one token of lookahead. */
export class FieldParser {
  /** Maximum nesting depth of brackets, function arguments and signs. */
  readonly maxDepth = 100;
  readonly #lexer: FieldLexer;
  #token: Token | undefined;
  #depth = 0;

  constructor(lexer: FieldLexer) {
    this.#lexer = lexer;
  }

  /** The next token. After `parse`, this is the first token after the instruction. */
  get next(): Token {
    this.#token ??= this.#lexer.next();
    return this.#token;
  }

  parse(): FormulaNode | IfNode | FieldNode {
    const { start } = this.next;
    if (this.#skip("EQ")) {
      const expression = this.#condition();
      const switches = this.#switches();
      return { kind: "FormulaNode", expression, switches, start, end: (switches.at(-1) ?? expression).end };
    }
    if (this.next.kind !== "IDENT") this.#fail(`Expected field name or '=', got '${this.next.kind}'`);
    const name = this.#take().value.toUpperCase();
    return name === "IF" ? this.#if(start) : this.#field(name, this.#fieldArguments(name), start);
  }

  #if(start: Position): IfNode {
    const condition = this.#condition();
    const thenClause = this.#clause();
    const elseClause = this.#clause();
    const switches = this.#switches();
    const end = (switches.at(-1) ?? elseClause).end;
    return { kind: "IfNode", condition, thenClause, elseClause, switches, start, end };
  }

  #clause(): TextLiteral {
    const { start } = this.next;
    // A missing clause isn't an error. It becomes an empty, unquoted literal of zero width at the
    // next token.
    const { text, quoted, end } = this.#words(WORDS) ?? { text: "", quoted: false, end: start };
    return { kind: "TextLiteral", value: text, quoted, start, end };
  }

  #field(name: string, args: FieldNode["args"], start: Position): FieldNode {
    // Must be read before the switches, which move the lookahead on. Without switches, the field
    // ends where the next token starts.
    const argumentsEnd = this.next.start;
    const switches = this.#switches();
    return { kind: "Field", name, args, switches, start, end: switches.at(-1)?.end ?? argumentsEnd };
  }

  #fieldArguments(name: string): FieldNode["args"] {
    const counts = argumentCounts(name);
    // A field with no known argument counts is read as a condition if a bracket follows. Without
    // one, it may have a single text argument.
    if (CONDITIONAL_FIELDS.has(name) || (!counts && this.next.kind === "LPAREN")) return [this.#condition()];
    const { least, most } = counts ?? { least: 0, most: 1 };
    if (name === "SEQ" && this.next.kind !== "IDENT") this.#fail("Identifier expected");
    const args: (FieldArg | ConditionNode)[] = [];
    while (args.length < most) {
      // The first argument of SEQ is exactly one token, because `#words` would merge `Figure
      // Intro` into a single argument.
      const argument = name === "SEQ" && !args.length ? this.#identifierArgument() : this.#words(WORDS);
      if (!argument) break;
      args.push(argument);
    }
    if (args.length < least) this.#fail(missingArgumentMessage(name, args.length, least));
    return args;
  }

  #identifierArgument(): FieldArg {
    const { value, start, end } = this.#take();
    return { kind: "FieldArg", text: value, quoted: false, start, end };
  }

  /** Reads a quoted string, or words up to the next token that isn't in `kinds`, separated by single spaces. */
  #words(kinds: ReadonlySet<TokenKind>): FieldArg | undefined {
    const { start } = this.next;
    if (this.next.kind === "STRING") {
      const { value, end } = this.#take();
      return { kind: "FieldArg", text: value, quoted: true, start, end };
    }
    let text = "";
    let textEnd = start.offset;
    while (kinds.has(this.next.kind)) {
      const word = this.#take();
      // Adds a space only where the source has a gap. `3D  view` arrives as the tokens "3", "D"
      // and "view" and becomes "3D view".
      if (word.start.offset > textEnd) text += " ";
      text += word.value;
      textEnd = word.end.offset;
    }
    // Unquoted text extends to the start of the next token, so its range includes trailing white
    // space. `undefined` means that there was no word; a quoted empty string is still an argument.
    return text ? { kind: "FieldArg", text, quoted: false, start, end: this.next.start } : undefined;
  }

  #switches(): SwitchNode[] {
    const switches: SwitchNode[] = [];
    while (this.next.kind === "BACKSLASH") {
      const { start } = this.#take();
      if (!["IDENT", "STAR", "UNKNOWN"].includes(this.next.kind)) this.#fail("Incorrect switch after backslash");
      const code = this.#take();
      const argument = this.#words(SWITCH_WORDS);
      const end = (argument ?? code).end;
      // Keeps at most two characters of the code, and leaves out the `argument` property if there
      // is none.
      switches.push({ kind: "Switch", code: code.value.slice(0, 2), ...(argument && { argument }), start, end });
    }
    return switches;
  }

  #condition(): ConditionNode {
    const left = this.#binary(0);
    // Accepts at most one comparison. In `1<2<3`, the second "<" is left for the caller.
    if (!COMPARISONS.has(this.next.kind)) return left;
    const op = this.#take().value as Comparison["op"];
    const right = this.#binary(0);
    return { kind: "Comparison", op, left, right, start: left.start, end: right.end };
  }

  #binary(level: number): ExpressionNode {
    const operators = BINARY_LEVELS[level];
    if (!operators) return this.#unary();
    // Each level takes its operands from the next higher one, and the loop groups to the left:
    // `2^3^2` becomes `(2^3)^2`. Past the last level come signs, which therefore bind tighter than
    // any binary operator: `-2^2` is `(-2)^2`.
    let left = this.#binary(level + 1);
    while (operators.has(this.next.kind)) {
      const op = this.#take().value as BinaryExpr["op"];
      const right = this.#binary(level + 1);
      left = { kind: "BinaryExpr", op, left, right, start: left.start, end: right.end };
    }
    return left;
  }

  #unary(): ExpressionNode {
    const { start } = this.next;
    if (!this.#skip("MINUS")) return this.#primary();
    const argument = this.#nested(() => this.#unary());
    return { kind: "UnaryExpr", op: "-", argument, start, end: argument.end };
  }

  #primary(): ExpressionNode {
    const token = this.#take();
    const { kind, value, start, end } = token;
    if (kind === "NUMBER") return { kind: "NumberLiteral", value: Number(value), raw: value, start, end };
    if (kind === "STRING") return { kind: "TextLiteral", value, quoted: true, start, end };
    if (kind === "IDENT") return this.#named(token);
    if (kind === "LPAREN") {
      const expression = this.#nested(() => this.#condition());
      return { kind: "Grouping", expression, start, end: this.#expect("RPAREN").end };
    }
    // Doesn't use `#fail`, since the token is already taken and the error would point to the one
    // after it.
    throw new FieldParseError(`Unexpected token: ${kind}${value && `(${value})`}`, start);
  }

  #named({ value, start, end }: Token): ExpressionNode {
    const name = value.toUpperCase();
    if (name === "TRUE" || name === "FALSE") return { kind: "BoolLiteral", value: name === "TRUE", start, end };
    // Must come before the cell check: `LOG10` also looks like a cell, and only the bracket shows
    // that it is a function.
    if (this.#skip("LPAREN")) return this.#functionCall(name, start);
    // As an operand, such a field takes no arguments, but the switches after it belong to it and
    // not to the formula.
    if (OPERAND_FIELDS.has(name)) return this.#field(name, [], start);
    if (!CELL.test(value)) return { kind: "Identifier", name: value, start, end };
    if (!this.#skip("COLON")) return { kind: "CellRef", ref: value, start, end };
    if (this.next.kind !== "IDENT") this.#fail("Cell range right limit expected");
    if (!CELL.test(this.next.value)) this.#fail("Incorrect call identifier after colon");
    const to = this.#take();
    return { kind: "CellRef", ref: value, to: to.value, start, end: to.end };
  }

  #functionCall(name: string, start: Position): ExpressionNode {
    const args: ConditionNode[] = [];
    if (this.next.kind !== "RPAREN") {
      // `F()` is valid, but each separator requires another argument: in `F(1,)` the closing
      // bracket is reported as an unexpected token.
      do args.push(this.#nested(() => this.#condition()));
      while (this.#skip("COMMA") || this.#skip("SEMI"));
    }
    if (this.next.kind !== "RPAREN") this.#fail("Closing bracket expected in function call");
    return { kind: "FunctionCall", name, args, start, end: this.#take().end };
  }

  #nested<Node>(parse: () => Node): Node {
    // Limits the recursion, so that long runs of brackets or signs give this error instead of
    // exhausting the call stack. Each sign and bracket counts: `-(-1)` reaches depth 3.
    if (this.#depth === this.maxDepth) throw new VError("Max depth exceeded");
    this.#depth++;
    const node = parse();
    this.#depth--;
    return node;
  }

  #take(): Token {
    const token = this.next;
    this.#token = undefined;
    return token;
  }

  #skip(kind: TokenKind): boolean {
    if (this.next.kind !== kind) return false;
    this.#take();
    return true;
  }

  #expect(kind: TokenKind): Token {
    if (this.next.kind !== kind) this.#fail(`Expected token ${kind}, got ${this.next.kind}`);
    return this.#take();
  }

  #fail(message: string): never {
    // Reports the start of the lookahead token, so call this before taking the offending token.
    throw new FieldParseError(message, this.next.start);
  }
}

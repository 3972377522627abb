/*
 * Turns the text of a formula into a tree of nodes by recursive descent. The parser holds one
 * current token; methods consume it and move on, so anything needed from the scanner must be read
 * before that. Binary operators are handled by precedence in one loop, which calls down through
 * signs, union, intersection and span to single operands. A failure travels up as `undefined` and
 * makes the whole formula invalid, so state is not restored after one.
 */
import { FormulaScanner, type FormulaTokenType } from "@zorvy/formulas";
import { ArrayValue } from "../values/ArrayValue.ts";
import { FormulaError, REF_ERROR } from "../values/FormulaError.ts";
import type { Scalar } from "../values/Value.ts";
import type { BinaryOperator, CellsNode, FormulaNode } from "./FormulaNode.ts";

/** The maximum nesting of brackets, calls and signs. More than any real formula has, and few enough for the stack. */
const MAX_LEVELS = 256;

/** The precedence of operators, from the lowest. Reference operators come before all others, and signs before "^". */
const STRENGTHS: Readonly<Record<BinaryOperator, number>> = {
  "=": 1,
  "<>": 1,
  "<": 1,
  "<=": 1,
  ">": 1,
  ">=": 1,
  "&": 2,
  "+": 3,
  "-": 3,
  "*": 4,
  "/": 4,
  "^": 5,
};

/**
 * Other token types have no entry, which ends the loop in `readExpression`. "<=", ">=" and "<>"
 * are put together in `#readComparison`.
 */
const OPERATORS: Partial<Record<FormulaTokenType, BinaryOperator>> = {
  equality: "=",
  bigger: ">",
  lower: "<",
  ampersand: "&",
  addition: "+",
  subtraction: "-",
  multiplication: "*",
  division: "/",
  expOnentiation: "^",
};

/** Parses a formula without its "=" in a cell. Returns `undefined` if it is invalid or nested too deeply. */
export function parseFormula(formula: string, row: number, column: number): FormulaNode | undefined {
  const parser = new Parser(formula, row, column);
  const node = parser.readExpression(0);
  // Text left over after a complete expression makes the formula invalid.
  return parser.isAtEnd ? node : undefined;
}

type Nothing = undefined;

/** Every `read…` method returns `undefined` if the text doesn't match. */
class Parser {
  readonly #text: string;
  readonly #row: number;
  readonly #column: number;
  readonly #scanner: FormulaScanner;
  /** "end" after the last token. */
  #type: FormulaTokenType | "end" = "end";
  /**
   * Whether a space came before the current token. A space can be the intersection operator, but
   * `#advance` skips it.
   */
  #hadSpace = false;
  /**
   * The number of `readExpression` calls that are still running.
   */
  #levels = 0;
  /** In function arguments, a comma is a separator. Elsewhere, it is the union operator. */
  #isInArguments = false;

  constructor(text: string, row: number, column: number) {
    this.#text = text;
    this.#row = row;
    this.#column = column;
    this.#scanner = new FormulaScanner(text);
    // Loads the first token, because every method expects a current one.
    this.#advance();
  }

  get isAtEnd(): boolean {
    return this.#type === "end";
  }

  #advance(): void {
    this.#hadSpace = false;
    do {
      this.#type = this.#scanner.next() ? this.#scanner.type : "end";
      this.#hadSpace ||= this.#type === "space";
    } while (this.#type === "space");
  }

  /**
   * Moves on only if the current token has this type, so a failed attempt changes nothing.
   */
  #take(type: FormulaTokenType): boolean {
    if (this.#type !== type) return false;
    this.#advance();
    return true;
  }

  /**
   * Reads operators that are at least as strong as `weakest`. In 1+2*3^2, the right side of "+" is
   * read with 4 and so takes in "*", whose own right side takes in "^": 1+(2*(3^2)).
   */
  readExpression(weakest: number): FormulaNode | Nothing {
    if (this.#levels > MAX_LEVELS) return undefined;
    this.#levels++;
    // Long sums grow to the left within this loop, so 1+1+1… with thousands of terms doesn't count
    // as deep nesting.
    let left = this.#readSigned();
    while (left) {
      const first = OPERATORS[this.#type as FormulaTokenType];
      // The first token is enough for this check, since all comparisons have the same strength.
      if (!first || STRENGTHS[first] < weakest) break;
      this.#advance();
      const operator = this.#readComparison(first);
      // One more than the operator's own strength leaves an equal operator to the loop, so 2^3^2
      // is (2^3)^2 = 64.
      const right = this.readExpression(STRENGTHS[operator] + 1);
      left = right && { type: "binary", operator, left, right };
    }
    this.#levels--;
    return left;
  }

  /** The scanner returns "<=", ">=" and "<>" as two tokens. */
  #readComparison(first: BinaryOperator): BinaryOperator {
    if ((first === "<" || first === ">") && this.#take("equality")) return `${first}=`;
    return first === "<" && this.#take("bigger") ? "<>" : first;
  }

  /**
   * Signs apply before "^", so -2^2 is (-2)^2 = 4. A percent sign wraps the node that already has
   * its signs.
   */
  #readSigned(): FormulaNode | Nothing {
    const signs: ("negation" | "plus")[] = [];
    while (this.#type === "subtraction" || this.#type === "addition") {
      signs.push(this.#type === "subtraction" ? "negation" : "plus");
      this.#advance();
    }
    // Signs are gathered without recursion, but each one adds a level to the tree, so they need
    // their own limit.
    if (signs.length > MAX_LEVELS) return undefined;
    let node = this.#readUnion();
    // The sign next to the operand is the innermost node, hence the reversed order.
    for (const type of signs.reverse()) node = node && { type, of: node };
    while (node && this.#take("percent")) node = { type: "percent", of: node };
    return node;
  }

  #readUnion(): FormulaNode | Nothing {
    let left = this.#readIntersection();
    // SUM(A1,B1) has two arguments, while SUM((A1,B1)) has one, a union.
    while (left && !this.#isInArguments && this.#take("comma")) {
      const right = this.#readIntersection();
      left = right && { type: "union", left, right };
    }
    return left;
  }

  #readIntersection(): FormulaNode | Nothing {
    let left = this.#readSpan();
    // A space only counts as an operator between two things that can be references. Any other
    // space is ignored.
    while (left && this.#hadSpace && canGiveCells(left) && this.#startsReference()) {
      const right = this.#readSpan();
      left = right && { type: "intersection", left, right };
    }
    return left;
  }

  #startsReference(): boolean {
    return ["cell", "range", "named-range", "table-range", "function", "open-bracket", "error"].includes(this.#type);
  }

  /**
   * Called for each side of an intersection, so a colon binds more tightly than a space or a
   * comma.
   */
  #readSpan(): FormulaNode | Nothing {
    let left = this.#readOperand();
    while (left && this.#take("colon")) {
      const right = this.#readOperand();
      left = right && { type: "span", left, right };
    }
    return left;
  }

  #readOperand(): FormulaNode | Nothing {
    // Must be read before the operand, which moves the scanner on.
    const isMarked = this.#text[this.#scanner.start] === "@";
    let node = this.#readPlainOperand();
    // Suffixes can follow each other, as in f(1)(2). A bracket after anything but a call or an
    // invocation stays unread, which makes the formula invalid.
    for (;;) {
      if (node && this.#take("spill-range")) node = { type: "call", name: "ANCHORARRAY", values: [node] };
      else if (node && this.#type === "open-bracket" && (node.type === "call" || node.type === "invocation")) {
        const values = this.#readArguments();
        node = values && { type: "invocation", callee: node, values };
      } else break;
    }
    // The "@" comes last and so applies to the operand with all its suffixes.
    return node && isMarked ? { type: "call", name: "SINGLE", values: [node] } : node;
  }

  #readPlainOperand(): FormulaNode | Nothing {
    // Copied first, because the scanner describes the next token after `#advance`.
    const { start, bodyStart, end, prefix } = this.#scanner;
    const body = this.#text.slice(bodyStart, end);
    switch (this.#type) {
      case "cell":
      case "range": {
        // `#cellsNode` reads the scanner and the token type itself, so it has to run before
        // `#advance`.
        const cells = this.#cellsNode();
        const node: FormulaNode = prefix?.workbook ? { type: "external", file: prefix.workbook, cells } : cells;
        this.#advance();
        return node;
      }
      case "named-range":
        this.#advance();
        // `[0]!Name` is a name of this workbook.
        if (prefix?.workbook && prefix.workbook !== "[0]") return { type: "external" };
        return { type: "name", sheet: prefix?.reference, name: body };
      case "table-range": {
        this.#advance();
        if (prefix?.workbook) return { type: "external" };
        // "Sales[Amount]" gives the table "Sales" and the specifier "[Amount]". With "[Amount]"
        // alone, the table is `undefined`.
        const bracket = body.indexOf("[");
        return { type: "table", table: body.slice(0, bracket) || undefined, specifier: body.slice(bracket) };
      }
      case "function": {
        this.#advance();
        // Read even for a function of another workbook, to get past the arguments and check their
        // syntax.
        const values = this.#readArguments();
        if (prefix?.workbook) return values && { type: "external" };
        // "_xlfn._xlws.Filter" becomes "FILTER". Lookups by function name rely on capitals without
        // such prefixes.
        const name = body.toUpperCase().replace(/^(?:_XL[A-Z]+\.)+/, "");
        return values && { type: "call", name, values };
      }
      case "open-bracket":
        return this.#readBracket();
      case "array-open":
        return this.#readArray();
      default: {
        // Fails at the end of the text too, which is how "1+" turns out to be invalid.
        const value = this.#literal(this.#text.slice(start, end));
        if (value === undefined) return undefined;
        this.#advance();
        return { type: "value", value };
      }
    }
  }

  #cellsNode(): CellsNode {
    const { address, prefix, secondPrefix } = this.#scanner;
    const { path, absMap } = address!;
    const [top, left, bottom, right] = path;
    // Relative positions are stored as distances from the formula's cell: row 4 seen from row 6 is
    // -2. The flags in the node tell such a distance from an absolute position. Negative numbers
    // in the path stay as they are.
    const isRelative = (at: 0 | 1 | 2 | 3) => absMap[at] === "" && path[at] >= 0;
    return {
      type: "cells",
      sheet: prefix?.reference,
      lastSheet: prefix?.reference2 ?? secondPrefix?.reference,
      top: isRelative(0) ? top - this.#row : top,
      left: isRelative(1) ? left - this.#column : left,
      bottom: isRelative(2) ? bottom - this.#row : bottom,
      right: isRelative(3) ? right - this.#column : right,
      isTopRelative: isRelative(0),
      isLeftRelative: isRelative(1),
      isBottomRelative: isRelative(2),
      isRightRelative: isRelative(3),
      isCell: this.#type === "cell",
    };
  }

  #readBracket(): FormulaNode | Nothing {
    this.#advance();
    // Inside brackets a comma is a union again, even within arguments, so the outer state is saved
    // and put back.
    const isInArguments = this.#isInArguments;
    this.#isInArguments = false;
    const node = this.readExpression(0);
    this.#isInArguments = isInArguments;
    return node && this.#take("close-bracket") ? node : undefined;
  }

  /**
   * Returns an empty list for "()", and `undefined` in place of each empty argument: "(1,,2)" has
   * three items and "(1,)" has two.
   */
  #readArguments(): (FormulaNode | undefined)[] | Nothing {
    if (!this.#take("open-bracket")) return undefined;
    const isInArguments = this.#isInArguments;
    this.#isInArguments = true;
    const values: (FormulaNode | undefined)[] = [];
    let isClosed = this.#take("close-bracket");
    while (!isClosed) {
      const isEmpty = this.#type === "comma" || this.#type === "close-bracket";
      const value = isEmpty ? undefined : this.readExpression(0);
      // Also ends the loop if the text stops before the closing bracket.
      if (!isEmpty && !value) return undefined;
      values.push(value);
      isClosed = this.#take("close-bracket");
      if (!isClosed && !this.#take("comma")) return undefined;
    }
    this.#isInArguments = isInArguments;
    return values;
  }

  #readArray(): FormulaNode | Nothing {
    this.#advance();
    const items: Scalar[] = [];
    let rows = 1;
    for (;;) {
      const isNegative = this.#take("subtraction");
      if (!isNegative) this.#take("addition");
      // Sliced only now, since a sign before the number has moved the scanner on.
      const value = this.#literal(this.#text.slice(this.#scanner.start, this.#scanner.end));
      if (value === undefined) return undefined;
      items.push(isNegative && typeof value === "number" ? -value : value);
      this.#advance();
      if (this.#take("array-close")) break;
      if (this.#take("semicolon")) rows++;
      else if (!this.#take("comma")) return undefined;
    }
    if (items.length % rows !== 0) return undefined;
    // {1,2;3,4} arrives as four items and two rows, so it has two columns.
    return { type: "value", value: new ArrayValue(rows, items.length / rows, items) };
  }

  /**
   * Converts the current token without consuming it. Callers must advance afterwards.
   */
  #literal(text: string): Scalar | Nothing {
    switch (this.#type) {
      case "number":
        return Number(text);
      case "text":
        // Removes the outer quotes and turns each doubled quote inside into one.
        return text.slice(1, -1).replaceAll('""', '"');
      case "boolean":
        return text.toUpperCase() === "TRUE";
      case "error":
        // An error with a sheet prefix, or #REF! with more text after it, counts as a plain #REF!.
        return this.#scanner.prefix || /^#REF!./i.test(text) ? REF_ERROR : FormulaError.parse(text);
      default:
        return undefined;
    }
  }
}

/**
 * Operators and signs give values, so a space after them, as in (1+2) A1, is no intersection. For
 * other nodes, such as calls and names, only the calculation shows whether they give cells.
 */
function canGiveCells({ type }: FormulaNode): boolean {
  return type !== "binary" && type !== "negation" && type !== "plus" && type !== "percent";
}

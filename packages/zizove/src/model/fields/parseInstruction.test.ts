/*
 * Tests the parser of field instructions by flattening its syntax trees to short arrays and
 * strings, which are easier to compare than nodes. Fields are checked for their names, arguments
 * and switches, and formulas for the way their operators are grouped. The other tests cover
 * default clauses, trailing text, error messages with positions and the limit of nested brackets.
 */
import { describe, expect, it } from "vitest";
import type { ConditionNode, FieldNode } from "./FieldSyntax.ts";
import { parseInstruction } from "./parseInstruction.ts";

/**
 * The cast isn't checked, so this is only for instructions that parse to a field. Switches get
 * their backslash back, and `trim` removes the space behind one without an argument.
 */
function parseField(text: string) {
  const { name, args, switches } = parseInstruction(text) as FieldNode;
  return [
    name,
    ...args.map((argument) => argument.kind === "FieldArg" && argument.text),
    ...switches.map(({ code, argument }) => `\\${code} ${argument?.text ?? ""}`.trim()),
  ];
}

/** Returns the expression of a formula with all implicit brackets. */
function parseFormula(text: string): string {
  const root = parseInstruction(text);
  return root.kind === "FormulaNode" ? bracketed(root.expression) : root.kind;
}

/**
 * Round brackets show the grouping that the parser chose, and square ones those written in the
 * text: `2 * (3 + 4)` becomes `(2*[(3+4)])`.
 */
function bracketed(node: ConditionNode): string {
  switch (node.kind) {
    case "BinaryExpr":
    case "Comparison":
      return `(${bracketed(node.left)}${node.op}${bracketed(node.right)})`;
    case "UnaryExpr":
      return `(-${bracketed(node.argument)})`;
    case "Grouping":
      return `[${bracketed(node.expression)}]`;
    case "NumberLiteral":
      return node.raw;
    case "FunctionCall":
      return `${node.name}(${node.args.map(bracketed).join()})`;
    case "CellRef":
      return node.to ? `${node.ref}:${node.to}` : node.ref;
    case "Field":
      return `{${node.name}${node.switches.map(({ code }) => `\\${code}`)}}`;
    case "Identifier":
      return node.name;
    default:
      return String(node.value);
  }
}

describe("parseInstruction", () => {
  it.each([
    ["page", ["PAGE"]],
    ['PAGEREF "my mark" \\h', ["PAGEREF", "my mark", "\\h"]],
    ["PAGEREF my  mark\\h", ["PAGEREF", "my mark", "\\h"]],
    ["PAGEREF Закладка_1", ["PAGEREF", "Закладка_1"]],
    ["PAGE \\* roman \\*MERGEFORMAT", ["PAGE", "\\* roman", "\\* MERGEFORMAT"]],
    ['HYPERLINK "C:\\\\a ""b"" \\"c\\"" \\o "tip', ["HYPERLINK", 'C:\\a "b" "c"', "\\o tip"]],
    ["SEQ Figure \\* ARABIC", ["SEQ", "Figure", "\\* ARABIC"]],
    ['DATE \\@ "dd.MM.yyyy"', ["DATE", "\\@ dd.MM.yyyy"]],
    ["= 2 \\# 0.##", [undefined, "\\# 0.##"]],
  ])("parses %s", (text, expected) => {
    // An expected name of `undefined` marks the formula, of which only the argument of the switch
    // is checked.
    if (expected[0]) expect(parseField(text)).toEqual(expected);
    else expect(parseInstruction(text).switches[0]!.argument!.text).toBe("0.##");
  });

  // Powers group from the left, so `2^3^2` means 64 and not 512, and a minus sign binds more
  // tightly than a power, so `-2^2` means 4. Both ";" and "," separate arguments. A switch behind
  // a field in a formula belongs to that field.
  it.each([
    ["= 2 * (3 + 4)", "(2*[(3+4)])"],
    ["= 2^3^2", "((2^3)^2)"],
    ["= -2^2", "((-2)^2)"],
    ["= 1 + 1 = 2", "((1+1)=2)"],
    ["= 1 - .5 > 1.5 % 2", "((1-.5)>(1.5%2))"],
    ["= sum(A1:B2; x.y, true)", "SUM(A1:B2,x.y,true)"],
    ["= PAGE \\* roman", "{PAGE\\*}"],
  ])("parses %s as %s", (text, expected) => {
    expect(parseFormula(text)).toBe(expected);
  });

  it("parses the clauses of a condition", () => {
    expect(parseInstruction("IF 1 > 0 yes")).toMatchObject({ thenClause: { value: "yes" }, elseClause: { value: "" } });
  });

  it("ignores text after the instruction with a warning", () => {
    const text = "= 1 < 2 < 3";
    // Comparisons can't be chained: the formula ends after `1 < 2`, and the rest starts with the
    // second `<` at offset 8.
    expect(parseInstruction(text).parseDiagnostics).toEqual([
      { code: "unexpectedTrailingInput", severity: "warning", range: { start: 8, end: text.length } },
    ]);
  });

  // Positions are line and column, both counted from 1. At the end of the text, the column is one
  // past the last character: `= (1` has four, so the error is at 1:5.
  it.each([
    ["", "Expected field name or '=', got 'EOF' at 1:1"],
    ["=", "Unexpected token: EOF at 1:2"],
    ["= (1", "Expected token RPAREN, got EOF at 1:5"],
    ["= 1 +\n )", "Unexpected token: RPAREN()) at 2:2"],
    ["= f(1", "Closing bracket expected in function call at 1:6"],
    ["PAGE \\", "Incorrect switch after backslash at 1:7"],
    ["PAGEREF \\h", "Ожидался аргумент поля at 1:9"],
    ["SET a", "Field argument expected: 1 got, 2 expected at 1:6"],
    [`= ${"(".repeat(101)}1`, "Max depth exceeded"],
  ])("rejects %s", (text, message) => {
    // A plain string in `toThrow` would also match a part of the message, whereas this compares
    // all of it.
    expect(() => parseInstruction(text)).toThrow(expect.objectContaining({ message }));
  });

  // The last accepted depth, next to the 101 brackets that are rejected above.
  it("accepts a hundred nested brackets", () => {
    expect(parseFormula(`= ${"(".repeat(100)}1${")".repeat(100)}`)).toContain("1");
  });
});

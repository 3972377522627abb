import type { FieldDiagnostic } from "./FieldDiagnostic.ts";

/** A position in an instruction. Offsets start at 0, lines and columns at 1. */
export interface Position {
  readonly offset: number;
  readonly line: number;
  readonly column: number;
}

interface NodeBase {
  readonly start: Position;
  readonly end: Position;
}

/** A literal argument of a field or switch: one or more words. */
export interface FieldArg extends NodeBase {
  readonly kind: "FieldArg";
  readonly text: string;
  readonly quoted: boolean;
}

/** A switch: a backslash with a letter or symbol, as in `\h` or `\* roman`. */
export interface SwitchNode extends NodeBase {
  readonly kind: "Switch";
  readonly code: string;
  readonly argument?: FieldArg;
}

export interface NumberLiteral extends NodeBase {
  readonly kind: "NumberLiteral";
  readonly value: number;
  readonly raw: string;
}

export interface TextLiteral extends NodeBase {
  readonly kind: "TextLiteral";
  readonly value: string;
  readonly quoted: boolean;
}

export interface BoolLiteral extends NodeBase {
  readonly kind: "BoolLiteral";
  readonly value: boolean;
}

/** A cell of a table, or a range of cells if `to` is set. */
export interface CellRef extends NodeBase {
  readonly kind: "CellRef";
  readonly ref: string;
  readonly to?: string;
}

export interface Identifier extends NodeBase {
  readonly kind: "Identifier";
  readonly name: string;
}

export interface FunctionCall extends NodeBase {
  readonly kind: "FunctionCall";
  /** The function name in uppercase. */
  readonly name: string;
  readonly args: readonly ConditionNode[];
}

export interface Grouping extends NodeBase {
  readonly kind: "Grouping";
  readonly expression: ConditionNode;
}

export interface UnaryExpr extends NodeBase {
  readonly kind: "UnaryExpr";
  readonly op: "-";
  readonly argument: ExpressionNode;
}

export interface BinaryExpr extends NodeBase {
  readonly kind: "BinaryExpr";
  readonly op: "+" | "-" | "=" | "*" | "/" | "%" | "^";
  readonly left: ExpressionNode;
  readonly right: ExpressionNode;
}

export interface Comparison extends NodeBase {
  readonly kind: "Comparison";
  readonly op: "<>" | "<" | "<=" | ">" | ">=";
  readonly left: ExpressionNode;
  readonly right: ExpressionNode;
}

/** A field, either the whole instruction or an operand in an expression. */
export interface FieldNode extends NodeBase {
  readonly kind: "Field";
  /** The field name in uppercase. */
  readonly name: string;
  readonly args: readonly (FieldArg | ConditionNode)[];
  readonly switches: readonly SwitchNode[];
}

/** An instruction that starts with "=". */
export interface FormulaNode extends NodeBase {
  readonly kind: "FormulaNode";
  readonly expression: ConditionNode;
  readonly switches: readonly SwitchNode[];
}

export interface IfNode extends NodeBase {
  readonly kind: "IfNode";
  readonly condition: ConditionNode;
  readonly thenClause: TextLiteral;
  readonly elseClause: TextLiteral;
  readonly switches: readonly SwitchNode[];
}

/** The possible operands of an expression. */
export type ExpressionNode =
  | BinaryExpr
  | UnaryExpr
  | NumberLiteral
  | TextLiteral
  | BoolLiteral
  | CellRef
  | FunctionCall
  | Grouping
  | Identifier
  | FieldNode;

export type ConditionNode = Comparison | ExpressionNode;

/** A whole instruction. */
export type InstructionNode = (FormulaNode | IfNode | FieldNode) & {
  /** Warnings from the parser, for an instruction that could be read nevertheless. */
  readonly parseDiagnostics?: readonly FieldDiagnostic[];
};

import type { FieldDiagnostic } from "./FieldDiagnostic.ts";

/** A place in an instruction. Offsets count from 0, lines and columns from 1. */
export interface Position {
  readonly offset: number;
  readonly line: number;
  readonly column: number;
}

interface NodeBase {
  readonly start: Position;
  readonly end: Position;
}

/** A word, or several, that a field or switch takes as they stand. */
export interface FieldArg extends NodeBase {
  readonly kind: "FieldArg";
  readonly text: string;
  readonly quoted: boolean;
}

/** A backslash with its letter or sign, as in `\h` or `\* roman`. */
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

/** A cell of a table, or with `to` a range of cells. */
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
  /** In upper case. */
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

/** A field by its name, alone or inside an expression. */
export interface FieldNode extends NodeBase {
  readonly kind: "Field";
  /** In upper case. */
  readonly name: string;
  readonly args: readonly (FieldArg | ConditionNode)[];
  readonly switches: readonly SwitchNode[];
}

/** An instruction that begins with "=". */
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

/** What can be an operand. */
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
  /** What the parser noticed although the instruction could be read. */
  readonly parseDiagnostics?: readonly FieldDiagnostic[];
};

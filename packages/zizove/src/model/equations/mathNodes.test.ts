/*
 * Builds equation nodes from plain snapshots and checks the values they derive from the order of
 * their children and from their bracket characters.
 */
import { expect, it } from "vitest";
import { ModelNode } from "../../common/ModelNode.ts";
import { OMathDelimiterNode, type OMathMatrixNode, type OMathRadicalNode } from "./mathNodes.ts";

it("identifies the parts of an equation by their order", () => {
  const one = { _typeName: "OMathElementNode" };
  const row = { _typeName: "OMathMatrixRowNode", children: [one, one, one] };
  const matrix = ModelNode.from({ _typeName: "OMathMatrixNode", children: [row, row] }) as OMathMatrixNode;
  expect([matrix.rowCount, matrix.columnCount, matrix.rows[1]!.length]).toEqual([2, 3, 3]);
  // The column count comes from the first row, so a matrix without rows has 0 columns.
  expect(matrix.clearChildren().columnCount).toBe(0);

  const root = ModelNode.from({ _typeName: "OMathRadicalNode", children: [one, matrix.snap()!] }) as OMathRadicalNode;
  expect([root.type, root.degree!._typeName, root.base!._typeName]).toEqual([
    "sqrt",
    "OMathElementNode",
    "OMathMatrixNode",
  ]);
  // The degree was a child all along. Showing it changes only the type, and the length stays 1
  // however many children there are.
  root.degreeHide = false;
  expect([root.type, root.length]).toEqual(["root", 1]);
});

it("recognises absolute values and norms by their brackets", () => {
  // Destructuring splits each string into its opening and closing character.
  const kinds = ["()", "||", "\u2016\u2016"].map(([beginChar, endChar]) => {
    const { isAbsoluteValue, isNorm } = OMathDelimiterNode.new({ beginChar, endChar });
    return [isAbsoluteValue, isNorm];
  });
  expect(kinds).toEqual([
    [false, false],
    [true, false],
    [false, true],
  ]);
});

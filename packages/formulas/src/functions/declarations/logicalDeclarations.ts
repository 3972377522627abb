/*
 * Declares the logical functions, including the shape of their results, for the function
 * catalogue. The signatures are parsed once, when the module loads.
 */
import { declareFunctions } from "../FunctionDeclaration.ts";

/**
 * After "->", "array" is the result kind, even if a parameter has that name too. Any other word
 * must match a parameter exactly, or the result silently counts as a single value. For IF,
 * "if_true" gives index 1, so the condition doesn't affect the size.
 */
export const logicalDeclarations = declareFunctions("logical", {
  AND: "logical:values...",
  "_xlfn.BYCOL": "array, function:expression -> array",
  "_xlfn.BYROW": "array, function:expression -> array",
  FALSE: "",
  IF: "condition:expression, if_true:expression, [if_false:expression] -> if_true",
  IFERROR: "value:outcome, if_error:outcome -> value",
  "_xlfn.IFNA": "value:outcome, if_na:outcome -> value",
  "_xlfn.IFS": "(condition:expression, value:expression)... -> value",
  "_xlfn.ISOMITTED": "argument:expression",
  "_xlfn.LAMBDA": "[parameter:expression]... -> array",
  "_xlfn.LET": "name:expression, value:expression, (calculation:expression)... -> array",
  "_xlfn.MAKEARRAY": "rows, columns, function:expression -> array",
  "_xlfn.MAP": "array, (function:expression)... -> array",
  NOT: "logical:boolean",
  OR: "logical:values...",
  "_xlfn.REDUCE": "[initial:outcome], array, function:expression -> array",
  "_xlfn.SCAN": "[initial:outcome], array, function:expression -> array",
  "_xlfn.SWITCH": "expression, value:expression, result:expression, [more:expression]... -> result",
  TRUE: "",
  "_xlfn.XOR": "logical:values...",
});

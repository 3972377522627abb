/*
 * Describes the logical functions as pairs of a file name and a short signature, and passes them
 * to one declaring call. Names with "_xlfn." are written as files store them.
 */
import { declare } from "../FunctionDeclaration.ts";

/**
 * Branches and lambdas are expressions, so they can be evaluated only when needed. Parentheses
 * before "..." mean that the group repeats as a whole, as the condition and value of IFS do.
 */
export const logical = declare("logical", {
  AND: "logical:values...",
  "_xlfn.BYCOL": "array, function:expression",
  "_xlfn.BYROW": "array, function:expression",
  FALSE: "",
  IF: "condition:expression, if_true:expression, [if_false:expression]",
  IFERROR: "value:outcome, if_error:outcome",
  "_xlfn.IFNA": "value:outcome, if_na:outcome",
  "_xlfn.IFS": "(condition:expression, value:expression)...",
  "_xlfn.ISOMITTED": "argument:expression",
  "_xlfn.LAMBDA": "[parameter:expression]...",
  "_xlfn.LET": "name:expression, value:expression, (calculation:expression)...",
  "_xlfn.MAKEARRAY": "rows, columns, function:expression",
  "_xlfn.MAP": "array, (function:expression)...",
  NOT: "logical:boolean",
  OR: "logical:values...",
  "_xlfn.REDUCE": "[initial:outcome], array, function:expression",
  "_xlfn.SCAN": "[initial:outcome], array, function:expression",
  "_xlfn.SWITCH": "expression, value:expression, result:expression, [more:expression]...",
  TRUE: "",
  "_xlfn.XOR": "logical:values...",
});

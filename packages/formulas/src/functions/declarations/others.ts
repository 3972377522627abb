/*
 * Declares four smaller groups: database, information and external functions, and the two
 * operators that files store as functions. They are parsed when the module loads and exported
 * separately, because the catalogue offers the first three to users but uses the operators only
 * for lookups by name.
 */
import { declareFunctions } from "../FunctionDeclaration.ts";

/**
 * The field is an unconverted value, so text and numbers remain distinguishable. Without "->",
 * each result is a single value.
 */
export const databaseDeclarations = declareFunctions("database", {
  DAVERAGE: "database:range, field:value, criteria:range",
  DCOUNT: "database:range, field:value, criteria:range",
  DCOUNTA: "database:range, field:value, criteria:range",
  DGET: "database:range, field:value, criteria:range",
  DMAX: "database:range, field:value, criteria:range",
  DMIN: "database:range, field:value, criteria:range",
  DPRODUCT: "database:range, field:value, criteria:range",
  DSTDEV: "database:range, field:value, criteria:range",
  DSTDEVP: "database:range, field:value, criteria:range",
  DSUM: "database:range, field:value, criteria:range",
  DVAR: "database:range, field:value, criteria:range",
  DVARP: "database:range, field:value, criteria:range",
});

/**
 * Most checks take an "outcome", since an error must reach them instead of becoming their result.
 * ISEVEN and ISODD take a number, so an error passes through. The dot in "ERROR.TYPE" stays in the
 * name, as only prefixes starting with "_xl" are split off.
 */
export const informationDeclarations = declareFunctions("information", {
  CELL: "info:text, [reference:range]",
  "ERROR.TYPE": "value:outcome",
  INFO: "info:text",
  ISBLANK: "value:outcome",
  ISERR: "value:outcome",
  ISERROR: "value:outcome",
  ISEVEN: "number",
  "_xlfn.ISFORMULA": "reference:range -> reference",
  ISLOGICAL: "value:outcome",
  ISNA: "value:outcome",
  ISNONTEXT: "value:outcome",
  ISNUMBER: "value:outcome",
  ISODD: "number",
  ISREF: "value:expression",
  ISTEXT: "value:outcome",
  N: "value:values",
  NA: "",
  "_xlfn.SHEET": "[value:expression]",
  "_xlfn.SHEETS": "[reference:range]",
  TYPE: "value:expression",
});

/** Functions whose values come from an external service. */
export const externalDeclarations = declareFunctions("external", {
  ELVANIPRO: "prompt:text, [cells:range]...",
  IMPORTRANGE: "address:text, range:text -> array",
});

/** The function names for the operators in `@A1` and `A1#`, which only occur in files. */
export const operatorDeclarations = declareFunctions("lookup", {
  "_xlfn.ANCHORARRAY": "reference:range -> array",
  "_xlfn.SINGLE": "value:values",
});

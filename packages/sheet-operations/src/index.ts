export { InstructionContext } from "./InstructionContext.ts";
export { type Merge, mergeIndexOf } from "./merges/mergeIndexOf.ts";
export type { SheetContext } from "./SheetContext.ts";
export { type CellFormat, cellFormatAt, cellFormatOf, defaultCellFont, styleAt } from "./styles/cellFormat.ts";
export { copyStyles } from "./styles/copyStyles.ts";
export { builtInNumberFormats, setNumberFormatDecimals } from "./styles/numberFormats.ts";
export { type ArrayFormula, arraysIn } from "./values/arraysIn.ts";

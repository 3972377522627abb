export { InstructionContext } from "./InstructionContext.ts";
export type { SheetContext } from "./SheetContext.ts";

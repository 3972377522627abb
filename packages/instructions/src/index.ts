export { type AppliedBundle, applyBundle } from "./applyBundle.ts";
export type {
  EditInstruction,
  InstructionCommand,
  Properties,
  Rows,
} from "./EditInstruction.ts";
export { executeInstruction } from "./executeInstruction.ts";

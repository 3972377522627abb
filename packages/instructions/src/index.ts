export { type AppliedBundle, applyBundle } from "./applyBundle.ts";
export {
  type EditInstruction,
  type InstructionCommand,
  type Move,
  type Properties,
  type Rows,
  ShiftAxis,
} from "./EditInstruction.ts";
export { executeInstruction } from "./executeInstruction.ts";

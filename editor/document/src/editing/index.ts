/** For who keeps the history of a document in another way. */

export { followAsset } from "../pictures/insertion/assetPatch.ts";
export {
  type AppliedCommand,
  type ChangeOptions,
  CommandManager,
  commandManager,
  type InstructionPatch,
} from "./CommandManager.ts";
export { isSameData } from "./canJoin.ts";
export { HistoryCommand } from "./history/HistoryCommand.ts";
export { deletionOf, unionOf } from "./instructions/applyInstruction.ts";
export {
  type Command,
  type Instruction,
  isTreeInstruction,
  type NodeRef,
  type Position,
  type PositionRange,
  REMOVED,
  type TreeInstruction,
  TreeOp,
  type UpdateSelection,
} from "./instructions/Instruction.ts";
export {
  applySelectionInstruction,
  currentSelection,
  followSelection,
  rangesOf,
} from "./instructions/selectionInstructions.ts";
export { asSecondHalf, propertiesOf, toData, withDifference } from "./instructions/snapshots.ts";
export { writtenText } from "./instructions/writtenText.ts";
export { type Reading, readUndisturbed } from "./readUndisturbed.ts";

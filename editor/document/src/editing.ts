/** Exports for applications that store the history of a document differently. */

export {
  type AppliedCommand,
  type ChangeOptions,
  type CommandEvents,
  CommandManager,
  commandManager,
  type InstructionPatch,
  type StepWork,
} from "./editing/CommandManager.ts";
export { isSameData } from "./editing/canJoin.ts";
export { HistoryCommand } from "./editing/history/HistoryCommand.ts";
export { readUndisturbed } from "./editing/readUndisturbed.ts";
export {
  applySelectionInstruction,
  currentSelection,
  followSelection,
  rangesOf,
} from "./editing/selectionInstructions.ts";
export { fieldOnlyParagraphRange } from "./fields/fieldsAround.ts";
export { deletionOf, unionOf } from "./instructions/applyInstruction.ts";
export {
  type Command,
  isStep,
  isTreeInstruction,
  type NodeRef,
  type Position,
  type PositionRange,
  REMOVED,
  type Step,
  type TreeInstruction,
  TreeOp,
  type UpdateSelection,
} from "./instructions/Instruction.ts";
export { type FollowedPosition, stableCursors } from "./instructions/StableCursors.ts";
export { asSecondHalf, propertiesOf, toData, withDifference, withRevisionsOf } from "./instructions/snapshots.ts";
export { writtenText } from "./instructions/writtenText.ts";
export { followAsset } from "./pictures/insertion/assetPatch.ts";
export { editorSelection } from "./positions/EditorSelection.ts";
export { emptyCellLike } from "./tables/structure/newCells.ts";

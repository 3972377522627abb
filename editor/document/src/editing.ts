/** Exports for applications that store the history of a document differently. */

export {
  type AppliedCommand,
  type ChangeOptions,
  type CommandEvents,
  CommandManager,
  commandManager,
  type InstructionPatch,
  type StepReplacement,
} from "./editing/CommandManager.ts";
export { isSameData } from "./editing/canJoinTexts.ts";
export { HistoryCommand } from "./editing/history/HistoryCommand.ts";
export { readConsistently } from "./editing/readConsistently.ts";
export {
  applySelectionInstruction,
  currentSelection,
  followSelection,
  toRanges,
} from "./editing/selectionInstructions.ts";
export { fieldOnlyParagraphRange } from "./fields/fieldsAround.ts";
export { createDeletion, createUnion } from "./instructions/applyInstruction.ts";
export { collectInsertedText } from "./instructions/collectInsertedText.ts";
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
export {
  applyDifference,
  convertToSecondHalf,
  propertiesOf,
  renewRevisionIds,
  toData,
} from "./instructions/snapshots.ts";
export { replaceAssetId } from "./pictures/insertion/assetPatch.ts";
export { editorSelection } from "./positions/EditorSelection.ts";
export { emptyCellLike } from "./tables/structure/newCells.ts";

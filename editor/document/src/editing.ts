/** For pages that keep the history of a document in another way. */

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
export { Merging, merging } from "./editing/Merging.ts";
export { readUndisturbed } from "./editing/readUndisturbed.ts";
export {
  applySelectionInstruction,
  currentSelection,
  followSelection,
  keepTypingAtCaret,
  rangesOf,
} from "./editing/selectionInstructions.ts";
export { trackingSwitch } from "./editing/TrackingSwitch.ts";
export { undeletionsAround } from "./editing/undeletionsAround.ts";
export { contentOfField } from "./fields/fieldsAround.ts";
export { updateMixedFields } from "./fields/updateFields.ts";
export { deletionOf, unionOf } from "./instructions/applyInstruction.ts";
export {
  type Command,
  isStep,
  isTreeInstruction,
  type NodeRef,
  type Note,
  type Position,
  type PositionRange,
  REMOVED,
  type Step,
  type TreeInstruction,
  TreeOp,
  type Update,
  type UpdateSelection,
} from "./instructions/Instruction.ts";
export type { Meaning, Verdict } from "./instructions/Meaning.ts";
export { type FollowedPosition, stableCursors } from "./instructions/StableCursors.ts";
export {
  asSecondHalf,
  propertiesOf,
  secondHalfOf,
  toData,
  withDifference,
  withRevisionsOf,
} from "./instructions/snapshots.ts";
export { writtenText } from "./instructions/writtenText.ts";
export { beginParagraph } from "./paragraphs/beginParagraph.ts";
export { followAsset } from "./pictures/insertion/assetPatch.ts";
export { editorSelection } from "./places/EditorSelection.ts";
export { type Character, characterAfter, characterBefore, offsetOf, paragraphOf } from "./places/places.ts";
export { selectedWords } from "./places/selectedNodes.ts";
export { emptyCellLike } from "./tables/structure/newCells.ts";

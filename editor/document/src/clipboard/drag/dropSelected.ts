import { runBeforeInput } from "@zorvy/editor-shared";
import type { CursorLike } from "@zorvy/zizove";
import { stableCursors } from "../../instructions/StableCursors.ts";
import { editorSelection } from "../../positions/EditorSelection.ts";

export const loadMoveCommands = () => import("./dropContent.ts");

/** Moves or copies the selection to a position, which is updated during edits until the commands are loaded. */
export function dropSelected(target: CursorLike, isCopy: boolean, commands = loadMoveCommands()): Promise<void> {
  const position = stableCursors.keep(target);
  return runBeforeInput(commands, ({ dropContent }) =>
    dropContent(position.cursor, editorSelection.ranges, isCopy),
  ).finally(() => stableCursors.release(position));
}

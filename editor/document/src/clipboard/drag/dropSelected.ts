import { actBeforeInput } from "@zorvy/editor-shared";
import type { CursorLike } from "@zorvy/zizove";
import { stableCursors } from "../../instructions/StableCursors.ts";
import { editorSelection } from "../../places/EditorSelection.ts";

export const loadMoving = () => import("./moveTextRange.ts");

/**
 * Moves or copies what is selected to a place, which follows the edits that come in until the commands have loaded.
 */
export function dropSelected(target: CursorLike, isCopy: boolean, commands = loadMoving()): Promise<void> {
  const place = stableCursors.keep(target);
  return actBeforeInput(commands, ({ copyContentTo, moveTextRange }) =>
    (isCopy ? copyContentTo : moveTextRange)(place.cursor, editorSelection.ranges),
  ).finally(() => stableCursors.release(place));
}

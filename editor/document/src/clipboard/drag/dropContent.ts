import { type CursorLike, Range } from "@zorvy/zizove";
import { commandManager } from "../../editing/CommandManager.ts";
import { command } from "../../editing/command.ts";
import { trackAsMove, trackInPlace } from "../../tracking/newRevision.ts";
import { deleteRange } from "../../typing/deleteRange.ts";
import { isInOrNextTo } from "./isInOrNextTo.ts";
import { copyContentTo, moveTextRange } from "./moveTextRange.ts";
import { addSpacesAroundSelection, findSuperfluousSpace, hasWholeWords } from "./spaceWords.ts";

/** Moves or copies dragged content to a position, and selects it there. Adjusts the spaces around whole words. */
export const dropContent = command(
  { actionName: "dropContent" },
  (target: CursorLike, ranges: readonly Range[], isCopy: boolean) => {
    const [range] = ranges as [Range];
    const drop = isCopy ? copyContentTo : moveTextRange;
    if (ranges.length > 1 || !hasWholeWords(range)) return void drop(target, ranges);
    if (!isCopy && isInOrNextTo(range, target)) return;
    const dropWords = () => {
      const blank = isCopy ? undefined : findSuperfluousSpace(range);
      const [from, to] = blank ? [blank.from, blank.to].map((edge) => commandManager.keep(edge)) : [];
      drop(target, ranges);
      trackInPlace(() => {
        if (from && to) deleteRange(new Range(from.cursor, to.cursor));
        addSpacesAroundSelection();
      });
    };
    if (isCopy) dropWords();
    else trackAsMove(dropWords);
  },
);

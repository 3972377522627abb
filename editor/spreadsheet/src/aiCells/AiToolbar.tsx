/*
 * Draws a popover with buttons under the selected cells and the cells that their AI formulas have
 * filled. As an observer it reads the selection, the answer and the loading state from shared
 * stores, so it needs no props to follow them. The buttons only pass on the actions of
 * `aiCellsFeature.ts`, which read the same AI store. That feature also decides when the toolbar is
 * mounted.
 */
import { Popover, Toolbar, ToolbarDivider } from "@zorvy/design-system";
import { appStore } from "@zorvy/editor-shared";
import { ActionButton } from "@zorvy/editor-shared/controls";
import { boundingRange, limitRangeToGrid, rangeOf } from "@zorvy/ranges";
import { observer } from "@zorvy/signals/react";
import { screenRectOf } from "../grid/screenRectOf.ts";
import { visibleCellsRect } from "../grid/visibleCellsRect.ts";
import { rangeFilledBy } from "../outside/rangeFilledBy.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { aiSelectionStore } from "./AiSelectionStore.ts";
import { cancelAiRequests, copyAiAnswer, dislikeAiAnswer, likeAiAnswer, runAiFormulasAgain } from "./aiCellsFeature.ts";
import { t } from "./messages.ts";

/** The toolbar below the selection, with the commands for its AI formulas. */
export const AiToolbar = observer(() => {
  // With A1 selected and its formula filling A1:A3, the anchor becomes A1:A3, so the toolbar goes
  // below row 3.
  const { isLoading, answer, cells } = aiSelectionStore;
  // The toolbar is placed outside the filled cells, so that they stay readable.
  const shown = boundingRange([
    limitRangeToGrid(selectionStore.selection),
    ...cells.map((cell) => rangeOf(rangeFilledBy(cell))),
  ])!;
  // The popover takes no focus and isn't dismissed by outside clicks or keys, so work in the grid
  // can go on; the condition of its slot removes it.
  return (
    <Popover
      isOpen
      anchor={screenRectOf(shown)}
      boundary={visibleCellsRect()}
      placement="bottom-start"
      offset={8}
      label={t("toolbar")}
      takesFocus={false}
      closeOnInteractOutside={false}
      isKeyboardDismissDisabled
      style={{ padding: "var(--tessel-space-1)" }}
      testId="ai-toolbar"
    >
      <Toolbar label={t("toolbar")}>
        {!appStore.isReadonly && <ActionButton action={isLoading ? cancelAiRequests : runAiFormulasAgain} />}
        <ActionButton action={copyAiAnswer} />
        {answer?.id && (
          <>
            <ToolbarDivider />
            <ActionButton action={likeAiAnswer} />
            <ActionButton action={dislikeAiAnswer} />
          </>
        )}
      </Toolbar>
    </Popover>
  );
});

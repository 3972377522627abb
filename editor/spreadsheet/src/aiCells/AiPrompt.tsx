/*
 * Shows the suggestion in a popover anchored to the edited cell and kept within the visible cells.
 * The user goes on typing while it is open, so it must not take the focus: the popover doesn't
 * request it, the item is out of the tab order, and pressing the item prevents the default action
 * that would move it. A click hands over to aiPromptStore, which inserts the formula.
 */
import { Icon, Popover, TriggerCell } from "@zorvy/design-system";
import { actionTable } from "@zorvy/editor-shared";
import { observer } from "@zorvy/signals/react";
import { useEffect } from "react";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { screenRectOf } from "../grid/screenRectOf.ts";
import { visibleCellsRect } from "../grid/visibleCellsRect.ts";
import { aiPromptStore } from "./AiPromptStore.ts";
import { t } from "./messages.ts";

/** Suggests an AI formula below the edited cell. Tab accepts the suggestion. */
export const AiPrompt = observer(() => {
  // The empty dependency list counts the suggestion when it appears, not on every render.
  useEffect(() => actionTable.count("AIFunctionPromoShow", "Popup", { caller: "App_action" }), []);
  const [, row, column] = formulaBarStore.currentCell;
  return (
    <Popover
      isOpen
      anchor={screenRectOf([row, column, row, column])}
      boundary={visibleCellsRect()}
      label={t("prompt")}
      takesFocus={false}
      closeOnInteractOutside={false}
      isKeyboardDismissDisabled
      style={{ padding: 0 }}
      testId="ai-prompt"
    >
      <TriggerCell
        startSlot={<Icon name="ai" />}
        label={`${t("prompt")} (Tab)`}
        description={t("prompt_example")}
        descriptionLines={2}
        tabIndex={-1}
        onPointerDown={(event) => event.preventDefault()}
        onMouseDown={(event) => event.preventDefault()}
        onClick={() => aiPromptStore.complete("Click")}
      />
    </Popover>
  );
});

import { ToolbarButton, type ToolbarButtonProps } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { useEffect, useRef } from "react";
import { type Action, type ActionPlace, labelText } from "../actions/Action.ts";
import { actionTable } from "../actions/ActionTable.ts";
import { shortcutOf } from "../actions/shortcutOf.ts";
import { useObserved } from "../rendering/useObserved.ts";

export interface ActionButtonProps extends Partial<ToolbarButtonProps> {
  action: Action<any>;
  place?: ActionPlace;
  /** The options that the action is run with. */
  options?: unknown;
}

/** The button of an action, with its icon, or with its label if it has none. */
export const ActionButton = observer(({ action, place = "Toolbar", options, ...button }: ActionButtonProps) => (
  <ToolbarButton {...useActionButton(action, place, options)} {...button} />
));

/** Returns the props that connect any kind of toolbar button to an action. Updates only when this action changes. */
export function useActionButton(action: Action<any>, place: ActionPlace = "Toolbar", options?: unknown) {
  const { label, isDisabled, isActive } = useObserved(
    () => ({
      label: labelText(action.label),
      isDisabled: !actionTable.isEnabled(action),
      isActive: action.isActive?.(),
    }),
    [action],
  );
  const endPreview = useRef<() => void>(undefined);
  const stopPreview = () => {
    endPreview.current?.();
    endPreview.current = undefined;
  };
  useEffect(() => () => endPreview.current?.(), []);
  const previewing = action.preview && {
    onMouseEnter: () => {
      if (!isDisabled) endPreview.current = action.preview!();
    },
    onMouseLeave: stopPreview,
  };
  return {
    ...previewing,
    label,
    icon: action.icon,
    children: action.icon ? undefined : label,
    hotkey: shortcutOf(action),
    isDisabled,
    "aria-pressed": isActive,
    "data-action": action.name,
    onClick() {
      stopPreview();
      actionTable.run(action, place, options);
    },
  };
}

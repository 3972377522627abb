/*
 * Renders a dropdown whose toolbar button shows the current mode and whose rows switch to another
 * one. It keeps no state: `appMode` picks the item for the button and marks the selected row, and
 * a chosen row only reports its mode through `onChange`, so the caller must pass the new value
 * back.
 */
import { createMessages } from "@zorvy/i18n";
import type { ReactNode } from "react";
import type { IconName } from "../icons/icons.ts";
import { DropdownMenu } from "../menus/DropdownMenu.tsx";
import { ToolbarButton } from "../toolbar/ToolbarButton.tsx";

const { t } = createMessages({
  mode: { ru: "Режим: {mode}", en: "Mode: {mode}", tr: "Mod: {mode}", kk: "Режим: {mode}" },
});

export interface AppModeItem<Mode> {
  key: string;
  appMode: Mode;
  icon: IconName;
  label: string;
  description?: string;
  midSlot?: ReactNode;
  isDisabled?: boolean;
}

export interface AppModeSelectorProps<Mode> {
  items: readonly AppModeItem<Mode>[];
  appMode: Mode;
  onChange(appMode: Mode): void;
  isDisabled?: boolean;
}

/** Shows whether the user can edit or only view the file, and switches between both. */
export function AppModeSelector<Mode>({ items, appMode, onChange, isDisabled }: AppModeSelectorProps<Mode>) {
  // If no item has the current mode, the button shows the first item while no row is selected.
  // `items` must not be empty, or this destructuring throws.
  const { icon, label } = items.find((item) => item.appMode === appMode) ?? items[0]!;
  return (
    <DropdownMenu
      placement="bottom-end"
      trigger={
        <ToolbarButton
          label={t("mode", { mode: label })}
          icon={icon}
          hasChevron
          isDisabled={isDisabled}
          testId="app-mode"
        >
          {label}
        </ToolbarButton>
      }
      items={items.map(({ key, appMode: mode, ...item }) => ({
        ...item,
        itemKey: key,
        testId: `app-mode-${key}`,
        isSelected: mode === appMode,
        onAction: () => onChange(mode),
      }))}
    />
  );
}

import { useState } from "react";
import { Icon } from "../icons/Icon.tsx";
import type { IconName } from "../icons/icons.ts";
import { SplitButton } from "../toolbar/SplitButton.tsx";
import type { ToolbarButtonProps } from "../toolbar/ToolbarButton.tsx";
import { ColorPicker, type ColorPickerProps } from "./ColorPicker.tsx";

export interface ColorButtonProps extends ColorPickerProps, Omit<ToolbarButtonProps, keyof ColorPickerProps> {
  icon: IconName;
  /** What it gives before the user has chosen anything. */
  initialColor: string;
}

/** A toolbar button that gives the colour chosen last, which it shows under its icon. Its arrow opens the palette. */
export function ColorButton({ icon, initialColor, value, onChange, emptyLabel, ...button }: ColorButtonProps) {
  const [last, setLast] = useState<Parameters<typeof onChange>>([initialColor, false]);
  return (
    <SplitButton
      {...button}
      onClick={() => onChange(...last)}
      panel={(close) => (
        <ColorPicker
          value={value}
          emptyLabel={emptyLabel}
          onChange={(...choice) => {
            close();
            setLast(choice);
            onChange(...choice);
          }}
        />
      )}
    >
      <span className="tessel-color-mark">
        <Icon name={icon} />
        <span style={{ background: last[0] }} />
      </span>
    </SplitButton>
  );
}

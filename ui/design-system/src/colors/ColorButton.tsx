import { useState } from "react";
import { Icon } from "../icons/Icon.tsx";
import type { IconName } from "../icons/icons.ts";
import { SplitButton } from "../toolbar/SplitButton.tsx";
import type { ToolbarButtonProps } from "../toolbar/ToolbarButton.tsx";
import { ColorPicker, type ColorPickerProps } from "./ColorPicker.tsx";

export interface ColorButtonProps extends ColorPickerProps, Omit<ToolbarButtonProps, keyof ColorPickerProps> {
  icon: IconName;
  /** The colour that is applied before the user has chosen one. */
  initialColor: string;
}

/** A toolbar button that applies the last chosen colour, which is shown below its icon. Its arrow opens the palette. */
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

import { ColorButton, type ColorPickerProps } from "@zorvy/design-system";
import type { IconName } from "@zorvy/design-system/core";

interface Color extends Pick<ColorPickerProps, "value" | "emptyLabel"> {
  label: string;
  /** Nothing takes the colour away. */
  onChange(color: string | undefined): void;
}

interface Props {
  isDisabled: boolean;
  color: Color;
  /** The one behind the text. */
  fill: Color & { icon: IconName };
}

/** The colours of text and behind it, for a toolbar. */
export function TextColorButtons({ isDisabled, color, fill }: Props) {
  return (
    <>
      <ColorButton testId="text-color" icon="textColor" initialColor="#C00000" isDisabled={isDisabled} {...color} />
      <ColorButton testId="fill" initialColor="#FFFF00" isDisabled={isDisabled} {...fill} />
    </>
  );
}

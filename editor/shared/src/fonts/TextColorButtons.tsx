import { ColorButton, type ColorPickerProps } from "@zorvy/design-system";
import type { IconName } from "@zorvy/design-system/core";

interface Color extends Pick<ColorPickerProps, "value" | "emptyLabel"> {
  label: string;
  /** `undefined` removes the colour. */
  onChange(color: string | undefined): void;
}

interface Props {
  isDisabled: boolean;
  color: Color;
  /** The colour behind the text. */
  fill: Color & { icon: IconName };
}

/** The text and fill colour buttons of a toolbar. */
export function TextColorButtons({ isDisabled, color, fill }: Props) {
  return (
    <>
      <ColorButton testId="text-color" icon="textColor" initialColor="#C00000" isDisabled={isDisabled} {...color} />
      <ColorButton testId="fill" initialColor="#FFFF00" isDisabled={isDisabled} {...fill} />
    </>
  );
}

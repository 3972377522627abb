import type { ComponentType } from "react";
import { compose, composeU } from "../bem/compose.ts";
import { BaseButton, type BaseButtonProps } from "./BaseButton.tsx";
import {
  withPinCircleCircle,
  withSizeL,
  withSizeM,
  withSizeS,
  withSizeXL,
  withSizeXXL,
  withViewAction,
  withViewBrand,
  withViewClear,
  withViewDefault,
  withViewPseudo,
  withViewRaised,
  withWidthMax,
} from "./modifiers.ts";
import { withTypeLink } from "./withTypeLink.tsx";
import { withViewPremium } from "./withViewPremium.tsx";

export interface ButtonProps extends BaseButtonProps {
  /**
   * "action", "brand", "clear", "default", "premium", "pseudo" or "raised". Unknown values from a service have the same
   * style as "default".
   */
  view?: string | undefined;
  size?: "s" | "m" | "l" | "xl" | "xxl";
  /** Whether the button fills its row. */
  width?: "max" | undefined;
  /** The shape of the left and right end. */
  pin?: "circle-circle";
  /** "link" renders a link to `url`. */
  type?: "button" | "submit" | "link";
  url?: string;
  target?: string;
  rel?: string;
  "data-test-id"?: string;
}

/** The button of all promotions. If it only has an `icon`, it needs an `aria-label`. */
export const Button: ComponentType<ButtonProps> = compose(
  composeU(withSizeS, withSizeM, withSizeL, withSizeXL, withSizeXXL),
  composeU(
    withViewAction,
    withViewBrand,
    withViewClear,
    withViewDefault,
    withViewPremium,
    withViewPseudo,
    withViewRaised,
  ),
  composeU(withPinCircleCircle),
  composeU(withTypeLink),
  withWidthMax,
)(BaseButton);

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
   * "action", "brand", "clear", "default", "premium", "pseudo" or "raised". What else a service names looks like
   * "default".
   */
  view?: string | undefined;
  size?: "s" | "m" | "l" | "xl" | "xxl";
  /** Whether it fills its row. */
  width?: "max" | undefined;
  /** The shape of its two ends. */
  pin?: "circle-circle";
  /** "link" makes it a link to `url`. */
  type?: "button" | "submit" | "link";
  url?: string;
  target?: string;
  rel?: string;
  "data-test-id"?: string;
}

/** The button of all promotions. One that shows only an `icon` needs an `aria-label`. */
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

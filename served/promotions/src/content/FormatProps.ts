import type { ComponentType } from "react";
import type { Promo, PromoFormat } from "../records/Promo.ts";

/** The props of the component for a promotion format. Everything else is read from contexts. */
export interface FormatProps {
  readonly promo: Promo;
  /** Whether the promotion is visible. A temporarily hidden promotion stays mounted. */
  readonly isActive?: boolean | undefined;
  /** Must be called whenever the promotion closes. */
  readonly onDeactivate: () => void;
  /** Must be called when the user clicks a button that performs the promotion's action. */
  readonly onAction: () => void;
}

/** The component for each format. Promotions in a format without a component aren't shown. */
export type FormatRegistry = { readonly [Format in PromoFormat]?: ComponentType<FormatProps> };

import type { ComponentType } from "react";
import type { Promo, PromoFormat } from "../records/Promo.ts";

/** What draws a promotion in one format. All else it reads from the contexts. */
export interface FormatProps {
  readonly promo: Promo;
  /** Whether it is seen. A promotion that something hides for a while stays mounted. */
  readonly isActive?: boolean | undefined;
  /** To be called whenever it closes, for whatever reason. */
  readonly onDeactivate: () => void;
  /** To be called when one of its buttons does what it is for. */
  readonly onAction: () => void;
}

/** What draws each format. A format that isn't here draws nothing. */
export type Registry = { readonly [Format in PromoFormat]?: ComponentType<FormatProps> };

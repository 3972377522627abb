import type { IconName } from "@zorvy/design-system/core";

/** How a cell's card explains why a formula has no answer from outside. */
export interface ErrorView {
  readonly icon?: IconName;
  readonly title: string;
  readonly text: string;
  /** Whether the support site says more. */
  readonly hasHelp?: boolean;
  /** What the user can do about it. */
  readonly remedy?: { readonly label: string; run(): unknown };
}

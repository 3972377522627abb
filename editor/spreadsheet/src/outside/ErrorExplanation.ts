import type { IconName } from "@zorvy/design-system/core";

/** The explanation in the card of a cell why its formula has no value from outside the workbook. */
export interface ErrorExplanation {
  readonly icon?: IconName;
  readonly title: string;
  readonly text: string;
  /** Whether the support site has an article about the error. */
  readonly hasHelp?: boolean;
  /** The command that may fix the error. */
  readonly remedy?: { readonly label: string; run(): unknown };
}

import type { IconName } from "../icons/icons.ts";

/** An action that a notice offers. */
export interface NoticeAction {
  text: string;
  onClick(): void;
  /** Makes this the main button. */
  view?: "brand";
  iconLeft?: IconName;
  isDisabled?: boolean;
  testId?: string;
}

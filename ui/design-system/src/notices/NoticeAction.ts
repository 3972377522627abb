import type { IconName } from "../icons/icons.ts";

/** What a notice offers to do. */
export interface NoticeAction {
  text: string;
  onClick(): void;
  /** Makes it the main button of its notice. */
  view?: "brand";
  iconLeft?: IconName;
  isDisabled?: boolean;
  testId?: string;
}

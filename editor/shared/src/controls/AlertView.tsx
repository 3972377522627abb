import { Alert, type AlertProps } from "@zorvy/design-system";
import { inputBlocker } from "../input/InputBlocker.ts";

export interface AlertViewProps extends Omit<AlertProps, "isBanner" | "ref"> {
  /** Whether all other input is blocked until the user has responded. */
  blocksInput?: boolean;
}

/** A banner for the slot "banners". */
export function AlertView({ blocksInput, ...alert }: AlertViewProps) {
  return <Alert {...alert} isBanner ref={blocksInput ? holdInput : undefined} />;
}

function holdInput(banner: HTMLDivElement): () => void {
  banner.querySelector("button")?.focus();
  return inputBlocker.blockOutside(banner);
}

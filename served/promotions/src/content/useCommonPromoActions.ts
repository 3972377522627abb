import { useContext } from "react";
import { MetricsContext } from "./contexts.ts";

/**
 * Returns what closes a promotion: its cross, or Escape and a click outside of it. The step on screen counts from 1.
 */
export function useCommonPromoActions(onDeactivate: () => void, step?: number) {
  const metrics = useContext(MetricsContext);
  return {
    onClose() {
      onDeactivate();
      metrics.logPromoOtherCloseEvent(step);
    },
    onCloseButtonClick() {
      onDeactivate();
      metrics.logPromoCloseButtonClick(step);
    },
  };
}

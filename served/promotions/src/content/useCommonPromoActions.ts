import { useContext } from "react";
import { MetricsContext, PluginContext } from "./contexts.ts";

/**
 * Returns what closes a promotion: its cross, Escape and a click outside of it, or a button that does nothing else. The
 * step on screen counts from 1.
 */
export function useCommonPromoActions(onDeactivate: () => void, step?: number, metricModifiers?: readonly string[]) {
  const metrics = useContext(MetricsContext);
  const plugin = useContext(PluginContext);
  return {
    onClose() {
      onDeactivate();
      metrics.logPromoOtherCloseEvent(metricModifiers, step);
    },
    onCloseButtonClick() {
      onDeactivate();
      metrics.logPromoCloseButtonClick(metricModifiers, step);
    },
    onCancelButtonClick() {
      onDeactivate();
      metrics.logPromoCancelButtonClick(metricModifiers, step);
    },
    onSecondaryButtonClick() {
      onDeactivate();
      metrics.logPromoSecondarylButtonClick(step);
    },
    /** For a main button that leaves to the page what it is for. */
    onActionButtonClick() {
      plugin?.onActionButtonClick?.();
      onDeactivate();
      metrics.logPromoActionButtonClick("Action button", undefined, step);
    },
  };
}

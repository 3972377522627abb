import { useContext } from "react";
import { MetricsContext, PluginContext } from "./contexts.ts";

/** Returns the handlers that close a promotion. `step` is the current step, starting with 1. */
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
    /** Handles the main button of a promotion whose plugin performs the action. */
    onActionButtonClick() {
      plugin?.onActionButtonClick?.();
      onDeactivate();
      metrics.logPromoActionButtonClick("Action button", undefined, step);
    },
  };
}

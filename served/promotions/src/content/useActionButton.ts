import { openPage } from "@zorvy/services-menu";
import { useContext } from "react";
import type { PromoAction } from "../records/Promo.ts";
import { EnvironmentContext, MetricsContext, PluginContext } from "./contexts.ts";
import { usePromoLink } from "./usePromoLink.ts";

export interface ActionButtonOptions {
  /** Without an action, the button only closes the promotion. */
  readonly action: PromoAction | undefined;
  readonly onDeactivate: () => void;
  readonly onAction: () => void;
  /** Whether a click closes the promotion. The default is `true`. */
  readonly deactivateOnAction?: boolean;
  /** The current step, starting with 1. */
  readonly step?: number;
  /** Additional parts of the path for statistics. */
  readonly metricModifiers?: readonly string[];
  /** The name of the button in the statistics. The default depends on the action. */
  readonly metricButtonName?: string;
}

/** Returns a click handler for a button. It accepts the name of the button for the statistics. */
export function useActionButton(options: ActionButtonOptions): (metricButtonName?: unknown) => void {
  const {
    action,
    onDeactivate,
    onAction,
    deactivateOnAction = true,
    step,
    metricModifiers,
    metricButtonName,
  } = options;
  const { serviceActions = {}, quendoOuterPayHandler: pay, promoId, urls } = useContext(EnvironmentContext);
  const metrics = useContext(MetricsContext);
  const plugin = useContext(PluginContext);
  const link = usePromoLink(action);

  /** The possible actions. Only the first that doesn't throw is performed. */
  const ways: { name: string; run: () => void }[] = [];
  const service = action?.serviceAction;
  if (service && Object.hasOwn(serviceActions, service.name)) {
    ways.push({ name: "Service button", run: () => serviceActions[service.name]!(service.args) });
  }
  if (action?.isQuendoOuterPayLink && pay) {
    const { quendoOuterPayProductId, quendoOuterPayProductPeriod, quendoOuterPayProductPriceId } = action;
    const { quendoOuterPayProductSet } = action;
    const product = { quendoOuterPayProductId, quendoOuterPayProductPeriod, quendoOuterPayProductPriceId };
    ways.push({ name: "Action button", run: () => pay({ ...product, quendoOuterPayProductSet, promoId }) });
  }
  if (link) ways.push({ name: link.isMarvaneLink ? "Action button" : "Link Button", run: () => openPage(link.link) });

  const isLost = !link && Boolean(action?.link || action?.isMarvaneLink);

  return (clickName) => {
    if (isLost && !action?.link && !urls.marvane) console.error("Invalid marvane URL:", urls);
    else if (isLost) console.error("[flyerbox]: a button leads to no page of the web");
    plugin?.onActionButtonClick?.();
    ways.some(({ name, run }) => {
      try {
        run();
        return true;
      } catch (error) {
        console.error(`[flyerbox]: action ${name} failed with`, error);
        return false;
      }
    });
    if (deactivateOnAction) onDeactivate();
    if (ways.length) onAction();
    const ownName = (typeof clickName === "string" && clickName) || metricButtonName;
    metrics.logPromoActionButtonClick(ownName || (ways[0]?.name ?? "Cancel button"), metricModifiers, step);
  };
}

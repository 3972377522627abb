import { openPage } from "@zorvy/services-menu";
import { useContext } from "react";
import type { PromoAction } from "../records/Promo.ts";
import { EnvironmentContext, MetricsContext, PluginContext } from "./contexts.ts";
import { usePromoLink } from "./usePromoLink.ts";

export interface ActionButtonOptions {
  /** A button without one only closes the promotion. */
  readonly action: PromoAction | undefined;
  readonly onDeactivate: () => void;
  readonly onAction: () => void;
  /** Whether the promotion closes then; true unless said otherwise. */
  readonly deactivateOnAction?: boolean;
  /** The step on screen, from 1. */
  readonly step?: number;
  /** What else its clicks are counted by. */
  readonly metricModifiers?: readonly string[];
  /** The name under which its clicks are counted, in place of one for what it does. */
  readonly metricButtonName?: string;
}

/** Returns what a click on a button does. It may be given the name under which the click is counted. */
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

  /** The first that doesn't fail is all that happens. */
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

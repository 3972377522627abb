/*
 * Splits the active promotions between two places in the page and renders each share with the
 * runtime's host data, following the queue service's observable state.
 */
import { lazyComponent } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { observer } from "@zorvy/signals/react";
import { useEffect } from "react";
import { promoQueueService } from "./PromoQueueService.ts";
import { promoRuntime } from "./PromoRuntime.ts";

const MultiplePromoRenderer = lazyComponent(
  () => import("../renderer/MultiplePromoRenderer.tsx"),
  "MultiplePromoRenderer",
);

/** Shows the promotions: the top line among the banners, all others above the page. */
const Promos = observer(({ isBanner }: { isBanner: boolean }) => {
  // Has to stay above the early return: promotions only arrive once the runtime has configured the
  // queue, so it must start while nothing is rendered.
  useEffect(() => service.instantiate(promoRuntime), []);
  const { isOverlayActive, activePromos, closePromo } = promoQueueService;
  const promos = activePromos.filter(({ format }) => (format === "topline") === isBanner);
  if (!isOverlayActive || !promos.length) return null;
  return <MultiplePromoRenderer {...promoRuntime.host} currentPromos={promos} onClose={closePromo} />;
});

export const BannerPromos = () => <Promos isBanner />;
export const OverlayPromos = () => <Promos isBanner={false} />;

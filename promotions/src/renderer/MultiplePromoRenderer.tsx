import { PromoErrorBoundary } from "./PromoErrorBoundary.tsx";
import type { MultiplePromoRendererProps } from "./PromoHost.ts";
import { PromoRenderer } from "./PromoRenderer.tsx";

/** Shows promotions side by side. One that fails takes only itself away. */
export function MultiplePromoRenderer({ currentPromos, onClose, ...host }: MultiplePromoRendererProps) {
  return currentPromos.map((selected) => (
    <PromoErrorBoundary key={selected.promo.name} onError={host.onError}>
      <PromoRenderer host={host} selected={selected} onClose={() => onClose?.(selected)} />
    </PromoErrorBoundary>
  ));
}

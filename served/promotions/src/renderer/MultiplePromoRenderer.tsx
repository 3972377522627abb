/*
 * Gives each promotion its own error boundary, and makes a failure end like a closed promotion:
 * the page receives `onError`, then `onClose`.
 */
import { PromoErrorBoundary } from "./PromoErrorBoundary.tsx";
import type { MultiplePromoRendererProps } from "./PromoHost.ts";
import { PromoRenderer } from "./PromoRenderer.tsx";

/** Shows several promotions. If one of them throws, only that one is removed. */
export function MultiplePromoRenderer({ currentPromos, onClose, ...host }: MultiplePromoRendererProps) {
  return currentPromos.map((selected) => {
    const close = () => onClose?.(selected);
    const fail: MultiplePromoRendererProps["onError"] = (error, info) => {
      host.onError?.(error, info);
      close();
    };
    // Names must be unique in the list. A failed promotion stays empty until its key disappears
    // from the list.
    return (
      <PromoErrorBoundary key={selected.promo.name} onError={fail}>
        <PromoRenderer host={host} selected={selected} onClose={close} />
      </PromoErrorBoundary>
    );
  });
}

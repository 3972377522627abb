import { useEffect, useEffectEvent, useState, useSyncExternalStore } from "react";
import type { SelectedPromo } from "../records/Promo.ts";
import type { PromoHost } from "./PromoHost.ts";
import { matchesAddress, savePromo } from "./savedPromos.ts";
import { typingPause } from "./typingPause.ts";

/** The name of the document's event that shows promotions that wait for it. */
export const getPromoShowEventName = (name: string) => `flyerbox:${name}`;

/**
 * Returns whether a promotion can be shown. It may wait for an address, for a click on an element, or for an event.
 * `waitAgain` waits for the next click or event, and returns whether the promotion has such a condition.
 */
export function usePromoTrigger(
  selected: SelectedPromo,
  host: PromoHost,
): [hasCome: boolean, waitAgain: () => boolean] {
  const { showOnClickOn, showOnEvent } = selected.promo;
  const hasTrigger = Boolean(showOnClickOn || showOnEvent);
  const [isWaiting, setWaiting] = useState(hasTrigger);
  const suits = matchesAddress(
    selected.promo,
    useSyncExternalStore(followAddress, () => location.href),
  );

  const save = useEffectEvent(() => savePromo(selected, host));
  useEffect(() => {
    if (suits) return;
    save();
    // Saved again when the web page is closed, because it expires after a few minutes.
    const keep = () => save();
    window.addEventListener("pagehide", keep);
    return () => window.removeEventListener("pagehide", keep);
  }, [suits]);

  useEffect(() => {
    if (!isWaiting || !suits) return;
    const ended = new AbortController();
    const { signal } = ended;
    if (showOnClickOn) {
      const onClick = ({ target }: MouseEvent) => {
        if (!(target instanceof Element) || !isInside(target, showOnClickOn)) return;
        typingPause.end();
        setWaiting(false);
      };
      document.addEventListener("click", onClick, { capture: true, signal });
    }
    if (showOnEvent) {
      document.addEventListener(getPromoShowEventName(showOnEvent), () => setWaiting(false), { signal });
    }
    return () => ended.abort();
  }, [isWaiting, suits, showOnClickOn, showOnEvent]);

  const waitAgain = () => {
    setWaiting(hasTrigger);
    return hasTrigger;
  };
  return [suits && !isWaiting, waitAgain];
}

function followAddress(onChange: () => void): () => void {
  navigation.addEventListener("currententrychange", onChange);
  return () => navigation.removeEventListener("currententrychange", onChange);
}

/** The selector comes from the service and may be invalid. */
function isInside(element: Element, selector: string): boolean {
  try {
    return Boolean(element.closest(selector));
  } catch {
    return false;
  }
}

import { useEffect, useEffectEvent, useState, useSyncExternalStore } from "react";
import type { SelectedPromo } from "../records/Promo.ts";
import type { PromoHost } from "./PromoHost.ts";
import { savePromo, suitsAddress } from "./savedPromos.ts";
import { typingPause } from "./typingPause.ts";

/** The event of the document by which a page asks for the promotions that wait for it. */
export const getPromoShowEventName = (name: string) => `flyerbox:${name}`;

/**
 * Returns whether a promotion's turn has come. It may wait for an address of the page, for a click on something, or for
 * an event. The function lets it wait for the next click or event, and returns whether it does.
 */
export function useTurn(selected: SelectedPromo, host: PromoHost): [hasCome: boolean, waitAgain: () => boolean] {
  const { showOnClickOn, showOnEvent } = selected.promo;
  const hasTrigger = Boolean(showOnClickOn || showOnEvent);
  const [isWaiting, setWaiting] = useState(hasTrigger);
  const suits = suitsAddress(
    selected.promo,
    useSyncExternalStore(followAddress, () => location.href),
  );

  const save = useEffectEvent(() => savePromo(selected, host));
  useEffect(() => {
    if (suits) return;
    save();
    // It is kept for a while from here on, however long the user has been on this page.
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

/** The selector comes from outside, and may be none. */
function isInside(element: Element, selector: string): boolean {
  try {
    return Boolean(element.closest(selector));
  } catch {
    return false;
  }
}

import { startTimer } from "@zorvy/utils";

const DELAY_MS = 500;
/** Time after a tooltip in which the next one appears without delay. */
const WARM_MS = 300;

/**
 * Calls `show` with the element whose tooltip should be visible, or with `undefined` to hide it, until the returned
 * function is called.
 */
export function watchTooltipOwner(show: (owner: HTMLElement | undefined) => void): () => void {
  let owner: HTMLElement | undefined;
  let isShown = false;
  let warmUntil = 0;
  let cancelTimer = () => {};
  // A removed element fires no events.
  const removal = new MutationObserver(() => owner?.isConnected || hide());

  function hide() {
    cancelTimer();
    if (!isShown) return;
    isShown = false;
    removal.disconnect();
    show(undefined);
  }

  function reveal() {
    if (!owner?.isConnected || owner.ariaExpanded === "true") return;
    isShown = true;
    removal.observe(document.body, { childList: true, subtree: true });
    show(owner);
  }

  function moveTo(target: EventTarget | null) {
    const next = (target instanceof Element && target.closest<HTMLElement>("[data-tooltip]")) || undefined;
    if (next === owner) return;
    if (isShown) warmUntil = performance.now() + WARM_MS;
    hide();
    owner = next;
    if (!next) return;
    cancelTimer = startTimer(reveal, performance.now() < warmUntil ? 0 : Number(next.dataset.tooltipDelay ?? DELAY_MS));
  }

  const listening = new AbortController();
  const options = { capture: true, passive: true, signal: listening.signal };
  addEventListener("pointerover", (event) => moveTo(event.buttons ? null : event.target), options);
  addEventListener("pointerout", (event) => event.relatedTarget || moveTo(null), options);
  addEventListener("focusout", () => moveTo(null), options);
  addEventListener(
    "focusin",
    // A text field matches `:focus-visible` even after a click, and a tooltip would cover its list.
    ({ target }) => target instanceof Element && target.matches(":focus-visible:not(input)") && moveTo(target),
    options,
  );
  for (const type of ["pointerdown", "keydown", "wheel"]) addEventListener(type, hide, options);
  return () => {
    listening.abort();
    hide();
  };
}

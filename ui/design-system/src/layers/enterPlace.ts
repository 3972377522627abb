import type { KeyboardEvent } from "react";

/** A radio button that isn't chosen is no stop of its own: the arrows lead there. */
const NO_STOPS = "[tabindex='-1'], [aria-hidden=true], [data-base-ui-focus-guard], [type=radio]:not(:checked)";
const STOPS = `:is(a[href], button, input, textarea, select, summary, [tabindex]):not(${NO_STOPS})`;
const FIELDS = "input, textarea, [role=combobox]";
/** What is written there waits until it is sent. Any other field has taken it at once. */
const UNSENT = `textarea, form :is(${FIELDS})`;

/**
 * Where the user was last writing in each place that was entered. He comes back to nothing else: what he types for what
 * is selected by now would press a button, or rename something else.
 */
const visited = new WeakMap<HTMLElement, HTMLElement>();

/**
 * Leads the keyboard into a dialog, a panel or a bar, unless it is there: to where the user was writing, to its first
 * field, to the button that Enter presses, or to whatever else can have it. What has `data-entered-last` comes last.
 * Returns whether there was anything.
 */
export function enterPlace(place: HTMLElement): boolean {
  if (isEntered(place)) return true;
  const stops = stopsOf(place).sort((a, b) => turnOf(a) - turnOf(b));
  return goToFirst(place, [visited.get(place), ...stops, place]);
}

/**
 * Enters a place as soon as there is anything to enter, and keeps the keyboard in it when the control that has it goes,
 * until the returned function is called. Whoever works through a list by keys is at the next item then, and not in the
 * document.
 */
export function stayInPlace(place: HTMLElement): () => void {
  let focused: HTMLElement | undefined;
  let index = 0;
  const follow = ({ target }: FocusEvent) => {
    if (target === place) return;
    focused = target as HTMLElement;
    index = stopsOf(place).indexOf(focused);
    if (focused.matches(UNSENT)) visited.set(place, focused);
  };
  // A control that goes may tell of it, too.
  const leave = ({ target }: FocusEvent) =>
    queueMicrotask(() => {
      if (target === focused && focused?.isConnected) focused = undefined;
    });
  const changes = new MutationObserver(() => {
    const { activeElement } = document;
    if (isWaiting) isWaiting = (activeElement === waiting || activeElement!.contains(place)) && !enterPlace(place);
    else if (focused && !focused.isConnected && activeElement === document.body) {
      const stops = stopsOf(place);
      goToFirst(place, [...stops.slice(index), ...stops.slice(0, index).reverse()]);
    }
  });
  place.addEventListener("focusin", follow);
  place.addEventListener("focusout", leave);
  let isWaiting = !enterPlace(place);
  const waiting = document.activeElement;
  changes.observe(place, { childList: true, subtree: true });
  return () => {
    changes.disconnect();
    place.removeEventListener("focusin", follow);
    place.removeEventListener("focusout", leave);
  };
}

/**
 * Leads Tab from the last control of a dialog or pop-up to its first, and back with Shift: it has the keyboard alone.
 */
export function goRound(event: KeyboardEvent<HTMLElement>): void {
  const { key, shiftKey, target, currentTarget: place } = event;
  if (key !== "Tab" || event.defaultPrevented || !place.contains(target as Node)) return;
  const isStop = (stop: Element) => !stop.matches(":disabled") && stop.checkVisibility({ visibilityProperty: true });
  const stops = stopsOf(place).filter(isStop);
  const ahead = shiftKey ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING;
  if (stops.some((stop) => (target as Node).compareDocumentPosition(stop) & ahead)) return;
  event.preventDefault();
  stops.at(shiftKey ? -1 : 0)?.focus();
}

/** Also those that are disabled now, as the place of the others is counted by all. */
const stopsOf = (place: HTMLElement) => [...place.querySelectorAll<HTMLElement>(STOPS)];

/** A toolbar passes the focus on, unless all its controls are disabled. */
function isEntered(place: HTMLElement): boolean {
  const { activeElement: focused } = document;
  return focused !== place && place.contains(focused) && focused!.role !== "toolbar";
}

function goToFirst(place: HTMLElement, stops: readonly (HTMLElement | undefined)[]): boolean {
  return stops.some((stop) => {
    stop?.focus({ preventScroll: true });
    return isEntered(place);
  });
}

function turnOf(stop: HTMLElement): number {
  if (stop.closest("[data-entered-last]")) return 3;
  if (stop.matches(FIELDS)) return 0;
  return stop.matches("[type=submit]") ? 1 : 2;
}

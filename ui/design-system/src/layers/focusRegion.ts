import type { KeyboardEvent } from "react";

/** A radio button that isn't selected has no tab stop, because the arrow keys reach it. */
const NO_STOPS = "[tabindex='-1'], [aria-hidden=true], [data-base-ui-focus-guard], [type=radio]:not(:checked)";
const STOPS = `:is(a[href], button, input, textarea, select, summary, [tabindex]):not(${NO_STOPS})`;
const FIELDS = "input, textarea, [role=combobox]";
/** Fields whose text must still be sent. All others apply their text immediately. */
const UNSENT = `textarea, form :is(${FIELDS})`;

/**
 * The field in which the user was last writing, for each region. Other controls aren't restored, because the selection
 * may have changed since then, so that the next key could press a button or rename another item.
 */
const visited = new WeakMap<HTMLElement, HTMLElement>();

/**
 * Focuses a control in a dialog, panel or toolbar, unless one has the focus already: the field in which the user was
 * writing, the first field, the button that Enter presses, or any other control. Controls with `data-entered-last` come
 * last. Returns whether there was a control.
 */
export function focusRegion(place: HTMLElement): boolean {
  if (isEntered(place)) return true;
  const stops = stopsOf(place).sort((a, b) => turnOf(a) - turnOf(b));
  return goToFirst(place, [visited.get(place), ...stops, place]);
}

/**
 * Focuses a region as soon as it has a control, and keeps the focus inside when the focused control is removed, until
 * the returned function is called. So a user who processes a list with the keyboard continues with the next item.
 */
export function keepFocusInside(place: HTMLElement): () => void {
  let focused: HTMLElement | undefined;
  let index = 0;
  const follow = ({ target }: FocusEvent) => {
    if (target === place) return;
    focused = target as HTMLElement;
    index = stopsOf(place).indexOf(focused);
    if (focused.matches(UNSENT)) visited.set(place, focused);
  };
  // A removed control may fire this event as well, and must then stay known.
  const leave = ({ target }: FocusEvent) =>
    queueMicrotask(() => {
      if (target === focused && focused?.isConnected) focused = undefined;
    });
  const changes = new MutationObserver(() => {
    const { activeElement } = document;
    if (isWaiting) isWaiting = (activeElement === waiting || activeElement!.contains(place)) && !focusRegion(place);
    else if (focused && !focused.isConnected && activeElement === document.body) {
      const stops = stopsOf(place);
      goToFirst(place, [...stops.slice(index), ...stops.slice(0, index).reverse()]);
    }
  });
  place.addEventListener("focusin", follow);
  place.addEventListener("focusout", leave);
  let isWaiting = !focusRegion(place);
  const waiting = document.activeElement;
  changes.observe(place, { childList: true, subtree: true });
  return () => {
    changes.disconnect();
    place.removeEventListener("focusin", follow);
    place.removeEventListener("focusout", leave);
  };
}

/**
 * Keyboard handler that moves the focus from the last control of a dialog or popup to the first on Tab, and back on
 * Shift+Tab.
 */
export function wrapTabFocus(event: KeyboardEvent<HTMLElement>): void {
  const { key, shiftKey, target, currentTarget: place } = event;
  if (key !== "Tab" || event.defaultPrevented || !place.contains(target as Node)) return;
  const isStop = (stop: Element) => !stop.matches(":disabled") && stop.checkVisibility({ visibilityProperty: true });
  const stops = stopsOf(place).filter(isStop);
  const ahead = shiftKey ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING;
  if (stops.some((stop) => (target as Node).compareDocumentPosition(stop) & ahead)) return;
  event.preventDefault();
  stops.at(shiftKey ? -1 : 0)?.focus();
}

/** Includes disabled controls, so that indexes don't change when a control is enabled or disabled. */
const stopsOf = (place: HTMLElement) => [...place.querySelectorAll<HTMLElement>(STOPS)];

/** A focused toolbar passes the focus to one of its controls, unless all are disabled. */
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

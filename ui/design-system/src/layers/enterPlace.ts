/** A radio button that isn't chosen is no stop of its own: the arrows lead there. */
const NO_STOPS =
  ":disabled, [tabindex='-1'], [aria-hidden=true], [data-base-ui-focus-guard], [type=radio]:not(:checked)";
const STOPS = `:is(a[href], button, input, textarea, select, summary, [tabindex]):not(${NO_STOPS})`;
const FIELDS = "input, textarea, [role=combobox]";

/** Where the user was last in each place that was entered. */
const visited = new WeakMap<HTMLElement, HTMLElement>();

/**
 * Leads the keyboard into a dialog, a panel or a bar, unless it is there: to where the user was in it, to its first field, to the button
 * that Enter presses, or to whatever else can have it. What has `data-entered-last` comes last. Returns whether there was anything.
 */
export function enterPlace(place: HTMLElement): boolean {
  const isEntered = () => {
    const focused = document.activeElement;
    return focused !== place && place.contains(focused) && focused!.role !== "toolbar";
  };
  if (isEntered()) return true;
  const stops = [...place.querySelectorAll<HTMLElement>(STOPS)].sort((a, b) => turnOf(a) - turnOf(b));
  return [visited.get(place), ...stops, place].some((stop) => {
    stop?.focus({ preventScroll: true });
    return isEntered();
  });
}

/** Enters a place as soon as there is anything to enter, and remembers where the user is in it, until the returned function is called. */
export function stayInPlace(place: HTMLElement): () => void {
  const note = ({ target }: FocusEvent) => void (target !== place && visited.set(place, target as HTMLElement));
  place.addEventListener("focusin", note);
  // Its controls may still be on their way. The user may have gone elsewhere by then.
  const arrival = new MutationObserver(() => {
    const { activeElement: focused } = document;
    const isWaiting = focused === waiting || focused?.contains(place);
    if (!isWaiting || enterPlace(place)) arrival.disconnect();
  });
  if (!enterPlace(place)) arrival.observe(place, { childList: true, subtree: true });
  const waiting = document.activeElement;
  return () => {
    arrival.disconnect();
    place.removeEventListener("focusin", note);
  };
}

function turnOf(stop: HTMLElement): number {
  if (stop.closest("[data-entered-last]")) return 3;
  if (stop.matches(FIELDS)) return 0;
  return stop.matches("[type=submit]") ? 1 : 2;
}

import { VError } from "@zorvy/utils";

/**
 * The maximum difference between the counters of consecutive events. They differ by more than 1 if a web page has
 * discarded events.
 */
const LARGEST_STEP = 1_000_000;
const EVENT_ID = /^([1-9]\d{0,15})\.[\w-]{1,64}$/;

/**
 * Creates the ids of the events of one web page: a counter that is higher than in all earlier events, a full stop, and
 * the id of the page. All replicas sort concurrent events by these ids, so that the order is the same everywhere and
 * never changes.
 */
export class EventIds {
  #last = 0;

  /** The id must be new each time the page is loaded, because a user may edit the same document in two pages. */
  constructor(readonly pageId: string = newPageId()) {}

  /** Makes all further ids higher than those of the frontier. */
  follow(frontier: Iterable<string>): void {
    this.#last = Math.max(this.#last, largestCounter(frontier));
  }

  /** Returns an id for an event that follows the frontier. */
  next(frontier: Iterable<string>): string {
    this.follow(frontier);
    this.#last++;
    if (!Number.isSafeInteger(this.#last)) throw new VError("Counter overflow");
    return `${this.#last}.${this.pageId}`;
  }
}

/** Whether a received event with this frontier can have this id. A wrong id would break the order of events. */
export function isValidEventId(id: unknown, frontier: readonly string[]): id is string {
  return isPlausibleEventId(id, frontier) && !isIdTooLow(id, frontier);
}

/**
 * Whether a value is a valid event id that isn't too far ahead of `others`. Otherwise, the counter would soon overflow
 * in later events.
 */
export function isPlausibleEventId(id: unknown, others: Iterable<string>): id is string {
  return typeof id === "string" && EVENT_ID.test(id) && counterOf(id) - largestCounter(others) <= LARGEST_STEP;
}

/** Whether an event with this id can't follow the frontier. */
export function isIdTooLow(id: string, frontier: Iterable<string>): boolean {
  return counterOf(id) <= largestCounter(frontier);
}

export function opIdOf(eventId: string, index: number): string {
  return `${eventId}/${index}`;
}

/**
 * Returns the id for an op that doesn't come from an event, such as those that create a loaded document. Sorted before
 * all others.
 */
export function internalOpId(index: number): string {
  return opIdOf("0", index);
}

/**
 * Compares ops by the counter of their event, then by the page, then by their index in the event. The order is the same
 * on all replicas.
 */
export function compareOpIds(first: string, second: string): number {
  if (first === second) return 0;
  const byCounter = counterOf(first) - counterOf(second);
  if (byCounter) return byCounter;
  const [endOfFirst, endOfSecond] = [first.indexOf("/"), second.indexOf("/")];
  const [a, b] = [first.slice(0, endOfFirst), second.slice(0, endOfSecond)];
  if (a !== b) return a < b ? -1 : 1;
  return Number(first.slice(endOfFirst + 1)) - Number(second.slice(endOfSecond + 1));
}

/** Returns the id of the event to which an op belongs. */
export function eventIdOf(opId: string): string {
  return opId.slice(0, opId.indexOf("/"));
}

/** Returns the id of the web page that has created an event or op. */
export function pageIdOf(id: string): string {
  const end = id.indexOf("/");
  return id.slice(id.indexOf(".") + 1, end < 0 ? undefined : end);
}

function largestCounter(ids: Iterable<string>): number {
  let largest = 0;
  for (const id of ids) largest = Math.max(largest, counterOf(id));
  return largest;
}

function counterOf(id: string): number {
  return Number.parseInt(id, 10);
}

function newPageId(): string {
  return crypto.getRandomValues(new Uint32Array(2)).reduce((id, part) => id + part.toString(36).padStart(7, "0"), "");
}

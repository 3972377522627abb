import { VError } from "@zorvy/utils";

/** What a page may have thrown away between two events that follow each other. */
const LARGEST_STEP = 1_000_000;
const EVENT_ID = /^([1-9]\d{0,15})\.[\w-]{1,64}$/;

/**
 * Makes the ids of the events of one page: a counter that is above those of all events before, a full stop, and the id
 * of the page. So every page puts events that don't know of each other into the same order, which never changes.
 */
export class EventIds {
  #last = 0;

  /** Every load of a page needs an id of its own, as two pages of one user edit at the same time. */
  constructor(readonly pageId: string = newPageId()) {}

  /** All ids from here on are for events that follow those of the frontier. */
  follow(frontier: Iterable<string>): void {
    this.#last = Math.max(this.#last, largestCounter(frontier));
  }

  /** The id for an event that follows those of the frontier. */
  next(frontier: Iterable<string>): string {
    this.follow(frontier);
    this.#last++;
    if (!Number.isSafeInteger(this.#last)) throw new VError("Counter overflow");
    return `${this.#last}.${this.pageId}`;
  }
}

/**
 * Whether an event that has come from elsewhere can have the id that it names. A wrong one would upset the order of all
 * others.
 */
export function isPossibleEventId(id: unknown, frontier: readonly string[]): id is string {
  return isEventIdBeside(id, frontier) && !isNotAfter(id, frontier);
}

/**
 * Whether a value is the id of an event that may have been made beside others. One far ahead would leave no numbers to
 * those behind it.
 */
export function isEventIdBeside(id: unknown, others: Iterable<string>): id is string {
  return typeof id === "string" && EVENT_ID.test(id) && counterOf(id) - largestCounter(others) <= LARGEST_STEP;
}

/** Whether an event can't follow the frontier. */
export function isNotAfter(id: string, frontier: Iterable<string>): boolean {
  return counterOf(id) <= largestCounter(frontier);
}

export function opIdOf(eventId: string, index: number): string {
  return `${eventId}/${index}`;
}

/**
 * The id of an op that no event has made, such as those that a loaded document would have. It comes before all others.
 */
export function internalOpId(index: number): string {
  return opIdOf("0", index);
}

/**
 * The order of ops: by the counter of the event, by the page, then by their place in the event. All replicas have the
 * same.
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

/** The event that an op belongs to. */
export function eventOf(opId: string): string {
  return opId.slice(0, opId.indexOf("/"));
}

/** The page that has made an event, or an op. */
export function pageOf(id: string): string {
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

import type { EditEvent } from "../events/EditEvent.ts";
import { countAuthors, type EventTrace, findSharedVersions, walkTrace } from "./EventTrace.ts";
import { TraceAuthor, type TraceAuthorOptions } from "./TraceAuthor.ts";

type ReplayOptions = Omit<TraceAuthorOptions, "name">;

/** The number of events that stay undoable. */
const OPEN_EVENTS = 1000;
/** The number of events that become permanent at once. */
const STEP = 100;

/** Replays the session of a single author, with an event for each step. The others receive the events later. */
export function replayAlone(
  { txns }: EventTrace,
  options: ReplayOptions,
  others: readonly TraceAuthor[] = [],
): TraceAuthor {
  const author = new TraceAuthor({ ...options, name: "author" });
  const open: EditEvent[] = [];
  const send = (events: readonly EditEvent[]) => {
    for (const other of others) other.receive(JSON.parse(JSON.stringify(events)));
  };
  for (const { patches } of txns) {
    open.push(author.write(patches));
    if (open.length < OPEN_EVENTS + STEP) continue;
    const settled = open.splice(0, STEP);
    send(settled);
    for (const { manager } of [author, ...others]) manager.setCriticalFrontier([settled.at(-1)!.id]);
  }
  send(open);
  return author;
}

/** Replays the session of several authors, each on a replica with exactly the events that the author had seen. */
export function replayTogether(trace: EventTrace, options: ReplayOptions) {
  const authors = Array.from(
    { length: countAuthors(trace) },
    (_, agent) => new TraceAuthor({ ...options, name: `author${agent}` }),
  );
  const settled = authors.map(() => 0);
  const meetings = findSharedVersions(trace);
  const events: EditEvent[] = [];
  for (const { step, agent, patches, received } of walkTrace(trace)) {
    const author = authors[agent]!;
    if (received.length) author.receive(received.map((earlier) => events[earlier]!));
    events.push(author.write(patches));
    const meeting = meetings[step - OPEN_EVENTS] ?? 0;
    if (meeting < settled[agent]! + STEP) continue;
    settled[agent] = meeting;
    author.manager.setCriticalFrontier([events[meeting]!.id]);
  }
  for (const author of authors) author.receive(events);
  return { authors, events };
}

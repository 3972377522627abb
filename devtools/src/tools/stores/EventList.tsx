/*
 * Renders the recorder's events with controls to pause, clear and filter them. The filter is local
 * state, while pausing and clearing act on the shared recorder and so outlast this component.
 * `findLatestEvents` narrows the events at each render.
 */
import { Button } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { useState } from "react";
import { SearchField } from "../../windows/SearchField.tsx";
import type { StoreChangeRecorder, StoreEvent } from "./StoreChangeRecorder.ts";

/** The maximum number of events that are shown. */
const LIMIT = 300;

const TONES = { create: "success", update: "info", end: "danger" } as const;

/** Lists changes of stores, the newest first. */
export const EventList = observer(({ recorder }: { recorder: StoreChangeRecorder }) => {
  const [filter, setFilter] = useState("");
  const events = findLatestEvents(recorder.events, filter);
  const { recording } = recorder;
  // Events of type "create" and "end" carry neither key nor values, so just their type and name
  // appear.
  return (
    <>
      <div className="zrv-devtools-stores-controls">
        <Button aria-label={recording ? "pause recording" : "record"} onClick={() => (recorder.recording = !recording)}>
          {recording ? "⏸ pause" : "⏺ record"}
        </Button>
        <Button iconLeft="delete" aria-label="clear" onClick={() => recorder.clear()} />
        <SearchField label="Фильтр событий" placeholder="фильтр по имени/типу…" value={filter} onChange={setFilter} />
      </div>
      {events.length ? (
        <ol>
          {events.map(({ id, type, name, key, oldValue, newValue }) => (
            <li key={id} className="zrv-devtools-stores-event">
              <span data-tone={TONES[type]}>{type}</span> <b>{key ? `${name}.${key}` : name}</b>{" "}
              {newValue && oldValue ? `${oldValue} → ${newValue}` : newValue}
            </li>
          ))}
        </ol>
      ) : (
        <p>событий нет</p>
      )}
    </>
  );
});

/** Returns the events whose type and name contain the text, the newest first. */
export function findLatestEvents(events: readonly StoreEvent[], filter: string): StoreEvent[] {
  // A blank filter becomes "", which each string includes, so nothing is filtered out.
  const wanted = filter.trim().toLowerCase();
  // Events arrive with the newest last, so the cut must precede the reversal: of 2000 matches, the
  // last 300 stay. The key isn't searched, but a text can span type and name, such as "update
  // view".
  return events
    .filter(({ type, name }) => `${type} ${name}`.toLowerCase().includes(wanted))
    .slice(-LIMIT)
    .reverse();
}

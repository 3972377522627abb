/*
 * Prints the command manager's events to the console, with a checkbox for each event. Every event
 * is subscribed once, at init, and its switch is looked up when it fires, so a checkbox takes
 * effect from the next event on without a new subscription.
 */
import { Checkbox } from "@zorvy/design-system";
import { type EventEmitter, observable } from "@zorvy/signals";
import { definePlugin, type Plugin } from "../../host/Plugin.ts";

/**
 * Logs events of an editor's command manager to the console. `events` has their names, and whether they are logged by
 * default.
 */
export function commandsInspectorPlugin(
  emitter: Pick<EventEmitter, "subscribe">,
  events: Readonly<Record<string, boolean>>,
): Plugin {
  return definePlugin({
    id: "core.commandsInspector",
    enablePolicy: "off",
    meta: {
      title: "Commands Inspector",
      description: "Логирует события жизненного цикла команд; какие именно — переключается чекбоксами.",
      order: 220,
    },
    init({ persist, addSettings }) {
      const switches = new EventSwitches(events);
      persist(switches, "enabledEvents");
      for (const name of Object.keys(events)) {
        emitter.subscribe(name, (...args) => {
          if (switches.enabledEvents[name]) console.info(`Devtools: COMMANDS ${name}`, ...args);
        });
      }
      addSettings(() =>
        Object.keys(events).map((name) => (
          <Checkbox
            key={name}
            label={name}
            isSelected={switches.enabledEvents[name] ?? false}
            onChange={(isOn) => switches.set(name, isOn)}
          />
        )),
      );
    },
  });
}

class EventSwitches {
  @observable.ref accessor enabledEvents: Readonly<Record<string, boolean>>;

  constructor(events: Readonly<Record<string, boolean>>) {
    this.enabledEvents = events;
  }

  set(name: string, isOn: boolean): void {
    // `observable.ref` reacts to a new reference, not to a changed member, so the object is
    // replaced. This also leaves the caller's `events` as it was, which is the initial value here
    // and isn't copied.
    this.enabledEvents = { ...this.enabledEvents, [name]: isOn };
  }
}

import type { EventEmitter } from "@zorvy/signals";
import { boundedJson } from "../../values/boundedJson.ts";
import { recorder } from "./recorder.tsx";

/** In characters. Longer commands are cut, as a large paste would take too much memory. */
const LONGEST = 100_000;

/** Records the events of an editor's command manager, without the members for which `isLeftOut` returns true. */
export const commandRecorder = (
  emitter: Pick<EventEmitter, "subscribe">,
  events: readonly string[],
  isLeftOut?: (key: string) => boolean,
) =>
  recorder({
    id: "core.commandRecorder",
    title: "Command Recorder",
    description: "Запись команд в файл: `devtools.commandRecorder`.",
    order: 230,
    exposeAs: "commandRecorder",
    fileName: "commands.json",
    subscribe(record) {
      const copy = (argument: unknown) => JSON.parse(boundedJson(argument, LONGEST, isLeftOut));
      for (const name of events) emitter.subscribe(name, (...args) => record([name, ...args.map(copy)]));
    },
  });

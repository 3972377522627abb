import type { EventEmitter } from "@zorvy/signals";
import { boundedJson } from "../../values/boundedJson.ts";
import { eventRecorderPlugin } from "./eventRecorderPlugin.tsx";

/** In characters. Longer commands are cut, as a large paste would take too much memory. */
const MAX_COMMAND_LENGTH = 100_000;

/** Records the events of an editor's command manager, without the members for which `isLeftOut` returns true. */
export const commandRecorderPlugin = (
  emitter: Pick<EventEmitter, "subscribe">,
  events: readonly string[],
  isLeftOut?: (key: string) => boolean,
) =>
  eventRecorderPlugin({
    id: "core.commandRecorder",
    title: "Command Recorder",
    description: "Запись команд в файл: `devtools.commandRecorder`.",
    order: 230,
    exposeAs: "commandRecorder",
    fileName: "commands.json",
    subscribe(record) {
      const copy = (argument: unknown) => JSON.parse(boundedJson(argument, MAX_COMMAND_LENGTH, isLeftOut));
      for (const name of events) emitter.subscribe(name, (...args) => record([name, ...args.map(copy)]));
    },
  });

import type { EventEmitter } from "@zorvy/signals";
import { boundedJson, isPlainObject } from "@zorvy/utils";
import { recorder } from "./recorder.tsx";

/** In characters. Longer commands are cut: a large paste would otherwise take the memory of many documents. */
const LONGEST = 100_000;

/** Collects the events of an editor's command manager. */
export const commandRecorder = (emitter: Pick<EventEmitter, "subscribe">, events: readonly string[]) =>
  recorder({
    id: "core.commandRecorder",
    title: "Command Recorder",
    description: "Запись команд в файл: `devtools.commandRecorder`.",
    order: 230,
    exposeAs: "commandRecorder",
    fileName: "commands.json",
    subscribe(record) {
      for (const name of events) emitter.subscribe(name, (...args) => record([name, ...args.map(copyOf)]));
    },
  });

/** Commands are plain data, and whole ones can be carried out again. */
function copyOf(argument: unknown): unknown {
  const text = isPlainObject(argument) ? JSON.stringify(argument) : undefined;
  return text && text.length <= LONGEST ? JSON.parse(text) : boundedJson(argument);
}

import { Console } from "node:console";
import { Writable } from "node:stream";

/**
 * Lets this process continue after the terminal that it was started from has closed. After the first line that can't be
 * printed, all output is dropped, because each line would cause another error.
 */
export function surviveTerminalClose(): void {
  for (const stream of [process.stdout, process.stderr]) stream.on("error", fallSilent);
}

function fallSilent(): void {
  globalThis.console = new Console(new Writable({ write: (_chunk, _encoding, done) => done() }));
}

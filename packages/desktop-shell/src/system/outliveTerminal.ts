import { Console } from "node:console";
import { Writable } from "node:stream";

/**
 * Lets this process live on after the terminal has closed that it was started from. From the first line that can't be
 * written there, nothing is printed any more: each one would be another error, which nobody expects.
 */
export function outliveTerminal(): void {
  for (const stream of [process.stdout, process.stderr]) stream.on("error", fallSilent);
}

function fallSilent(): void {
  globalThis.console = new Console(new Writable({ write: (_chunk, _encoding, done) => done() }));
}

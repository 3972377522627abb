import { runProgram } from "./runProgram.ts";

/** What becomes of a new job: it is printed, waits until the paused printer goes on, or is turned away. */
export type PrinterState = "ready" | "paused" | "refusing";

export interface Printer {
  name: string;
  state: PrinterState;
}

/** A file for a printer. */
export interface PrintJob {
  printer: string;
  path: string;
  /** How the queue lists it. */
  title: string;
  copies: number;
  /** By their names in the printing protocol: "media", "sides", "page-ranges". */
  options: Readonly<Record<string, string>>;
}

/** The answers are read, so they must not be in the user's language. */
const UNTRANSLATED = { LC_ALL: "C" };
/** A print server on the network may never answer. */
const LIST_LIMIT_MS = 10_000;

/** The printing system of Linux and macOS. */
export const printers = {
  /** The default one comes first. There are none where no printing system answers. */
  async list(): Promise<Printer[]> {
    if (process.platform === "win32") return [];
    const answer = await runProgram("lpstat", ["-e", "-d", "-p", "-a"], UNTRANSLATED, LIST_LIMIT_MS).catch(
      () => undefined,
    );
    const text = answer?.text ?? "";
    // A name has no blanks, and all other lines have some.
    const names: string[] = text.match(/^\S+$/gm) ?? [];
    const usual = /^system default destination: (\S+)$/m.exec(text)?.[1];
    const found = (pattern: RegExp) => new Set(Array.from(text.matchAll(pattern), ([, name]) => name!));
    const refusing = found(/^(\S+) not accepting requests /gm);
    const paused = found(/^printer (\S+) disabled /gm);
    const stateOf = (name: string) => (refusing.has(name) ? "refusing" : paused.has(name) ? "paused" : "ready");
    return names
      .sort((a, b) => Number(b === usual) - Number(a === usual))
      .map((name) => ({ name, state: stateOf(name) }));
  },

  /** Returns what the queue has said to the job, or "unknown" when that hasn't been heard. */
  async submit({ printer, path, title, copies, options }: PrintJob): Promise<"accepted" | "refused" | "unknown"> {
    const settings = Object.entries(options).flatMap(([name, value]) => ["-o", `${name}=${value}`]);
    const words = ["-d", printer, "-t", title, "-n", `${copies}`, ...settings, "--", path];
    const answer = await runProgram("lp", words, UNTRANSLATED).catch(() => undefined);
    if (answer?.exitCode === 0) return /^request id is \S/m.test(answer.text) ? "accepted" : "unknown";
    // A program that was killed has no exit code, and may have handed the job over before.
    return answer?.exitCode === null ? "unknown" : "refused";
  },
};

import { runProgram } from "./runProgram.ts";

/** What happens to a new job: it is printed, waits until the paused printer resumes, or is refused. */
export type PrinterState = "ready" | "paused" | "refusing";

export interface Printer {
  name: string;
  state: PrinterState;
}

/** A file to print. */
export interface PrintJob {
  printer: string;
  path: string;
  /** Its name in the printer's queue. */
  title: string;
  copies: number;
  /** Options by their names in the printing protocol: "media", "sides", "page-ranges". */
  options: Readonly<Record<string, string>>;
}

/** The output is parsed, so it must not be translated. */
const UNTRANSLATED = { LC_ALL: "C" };
/** A print server on the network may never respond. */
const LIST_LIMIT_MS = 10_000;

/** The printing system of Linux and macOS. */
export const printers = {
  /** Returns the printers, the default one first, or an empty array without a printing system. */
  async list(): Promise<Printer[]> {
    if (process.platform === "win32") return [];
    const answer = await runProgram("lpstat", ["-e", "-d", "-p", "-a"], UNTRANSLATED, LIST_LIMIT_MS).catch(
      () => undefined,
    );
    const text = answer?.text ?? "";
    // Names contain no spaces, and all other lines do.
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

  /** Returns whether the queue has accepted the job. "unknown" means that its response is missing. */
  async submit({ printer, path, title, copies, options }: PrintJob): Promise<"accepted" | "refused" | "unknown"> {
    const settings = Object.entries(options).flatMap(([name, value]) => ["-o", `${name}=${value}`]);
    const words = ["-d", printer, "-t", title, "-n", `${copies}`, ...settings, "--", path];
    const answer = await runProgram("lp", words, UNTRANSLATED).catch(() => undefined);
    if (answer?.exitCode === 0) return /^request id is \S/m.test(answer.text) ? "accepted" : "unknown";
    // A killed program has no exit code, and may have submitted the job before.
    return answer?.exitCode === null ? "unknown" : "refused";
  },
};

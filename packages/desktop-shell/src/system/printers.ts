import { runProgram } from "./runProgram.ts";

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
  /** Their names, the default one first. There are none where no printing system answers. */
  async list(): Promise<string[]> {
    if (process.platform === "win32") return [];
    const answer = await runProgram("lpstat", ["-e", "-d"], UNTRANSLATED, LIST_LIMIT_MS).catch(() => undefined);
    const text = answer?.text ?? "";
    // A name has no blanks, and the line about the default printer has.
    const names: string[] = text.match(/^\S+$/gm) ?? [];
    const usual = /^system default destination: (\S+)$/m.exec(text)?.[1];
    return names.sort((a, b) => Number(b === usual) - Number(a === usual));
  },

  /** Returns the id that the queue has given the job, or nothing when it hasn't taken it. */
  async submit({ printer, path, title, copies, options }: PrintJob): Promise<string | undefined> {
    const settings = Object.entries(options).flatMap(([name, value]) => ["-o", `${name}=${value}`]);
    const words = ["-d", printer, "-t", title, "-n", `${copies}`, ...settings, "--", path];
    const answer = await runProgram("lp", words, UNTRANSLATED).catch(() => undefined);
    return answer?.exitCode === 0 ? /^request id is (\S+)/m.exec(answer.text)?.[1] : undefined;
  },
};

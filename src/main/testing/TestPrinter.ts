import { type ChildProcess, execFile, spawn } from "node:child_process";
import { once } from "node:events";
import { chmodSync, existsSync, mkdirSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { promisify } from "node:util";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { waitFor } from "./waitFor.ts";

const CUPSD = "/usr/sbin/cupsd";
/** A queue without a driver prints nothing. */
const DRIVER = "/usr/share/ppd/cupsfilters/Generic-PDF_Printer-PDF.ppd";
const QUEUE = "Paper";

const run = promisify(execFile);

/** A print server for tests, with one printer that writes PDF files. It ends with this process. */
export class TestPrinter {
  readonly #folder = temporaryFolder();
  readonly #output = join(this.#folder, "printed.pdf");
  #server: ChildProcess | undefined;
  #taken = 0;

  /**
   * Returns why this computer can't print in tests, or undefined if it can. On the build server, the tests fail instead
   * of being skipped.
   */
  static whyUnavailable(): string | undefined {
    if (!process.env.CI && ![CUPSD, DRIVER].every(existsSync)) return "CUPS and its filters aren't installed";
  }

  /** Starts the server. From now on, this process and all that it starts use its printer. */
  async start(): Promise<void> {
    if (this.#server) return;
    const folder = this.#folder;
    const socket = join(folder, "cups.sock");
    const places = ["ServerRoot", "RequestRoot", "CacheDir", "StateDir", "TempDir"].map((name) => {
      mkdirSync(join(folder, name), { recursive: true });
      return `${name} ${join(folder, name)}`;
    });
    const logs = ["AccessLog", "ErrorLog", "PageLog", "Printcap"].map((name) => `${name} ${join(folder, name)}`);
    const [settings, files] = [join(folder, "cupsd.conf"), join(folder, "cups-files.conf")];
    writeFileSync(files, [...places, ...logs, "FileDevice Yes", ""].join("\n"));
    writeFileSync(settings, `Listen ${socket}\nBrowsing No\n<Policy default>\n<Limit All>\n</Limit>\n</Policy>\n`);
    // The print filters of a server that runs as root use another user account.
    for (const place of [folder, dirname(folder)]) if (place.includes("zorvy-")) chmodSync(place, 0o755);
    // The shell ends the server when its input closes, which also happens when this process ends.
    const script = `"$@" & cat; kill $!; wait`;
    const server = spawn("sh", ["-c", script, "sh", CUPSD, "-f", "-c", settings, "-s", files], {
      stdio: ["pipe", "ignore", "ignore"],
    });
    this.#server = server;
    process.env.CUPS_SERVER = socket;
    const queue = ["-p", QUEUE, "-E", "-v", `file://${this.#output}`, "-P", DRIVER];
    await waitFor("the print server", () => run("/usr/sbin/lpadmin", queue).catch(() => undefined));
  }

  async stop(): Promise<void> {
    const server = this.#server;
    this.#server = undefined;
    server?.stdin?.end();
    if (server) await once(server, "exit");
  }

  /** Returns the number of jobs that were sent to the printer. */
  async countJobs(which: "all" | "completed" = "all"): Promise<number> {
    return (await run("lpstat", ["-W", which, "-o"])).stdout.split("\n").filter(Boolean).length;
  }

  /** Waits for the next job and moves the printed PDF to a path. */
  async takeJob(path: string): Promise<string> {
    await waitFor("a printed job", async () => (await this.countJobs("completed")) > this.#taken);
    this.#taken++;
    rmSync(path, { force: true });
    renameSync(this.#output, path);
    return path;
  }
}

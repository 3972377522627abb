import { closeSync } from "node:fs";
import { rename, writeFile } from "node:fs/promises";
import { Socket } from "node:net";

/** The environment variable in which the launcher of an installed copy describes the browser that it has started. */
const VARIABLE = "ZORVY_EARLY_BROWSER";

/** The parts of the browser's command that change with each start. */
export interface StartParameters {
  /** The port of the page server. */
  port: number;
  /** The id of the first window's opening. */
  opening: string;
}

/**
 * A browser that the launcher started in parallel to this process, with the command recorded by an earlier start. Its
 * first window sends a request to the page server's socket, which was opened with it, and waits for the response.
 */
export class EarlyBrowser {
  readonly opening: string;
  /** The file descriptor of a socket that is already listening. */
  readonly server: number;
  readonly #pid: number;
  readonly #line: number;
  readonly #life: number;
  readonly #template: string;

  private constructor(text: string) {
    const [facts = "", ...template] = text.split("\n");
    const [pid, opening = "", server, line, life] = facts.split(" ");
    this.opening = opening;
    this.server = Number(server);
    this.#pid = Number(pid);
    this.#line = Number(line);
    this.#life = Number(life);
    this.#template = template.join("\n");
  }

  /** Returns the browser to the first caller only. */
  static take(): EarlyBrowser | undefined {
    const text = process.env[VARIABLE];
    // Child processes must not inherit the variable.
    delete process.env[VARIABLE];
    return text ? new EarlyBrowser(text) : undefined;
  }

  /** Whether this command would start the same browser. */
  isStartedBy(command: readonly string[], places: StartParameters): boolean {
    return this.#template === templateOf(command, places);
  }

  /** Returns the debugging connection, and a promise that resolves when the browser has ended. */
  connect(): { line: Socket; exited: Promise<void> } {
    const life = new Socket({ fd: this.#life, readable: true, writable: false }).resume();
    const exited = new Promise<void>((resolve) => life.on("error", () => {}).on("close", () => resolve()));
    return { line: new Socket({ fd: this.#line, readable: true, writable: true }), exited };
  }

  kill(): void {
    try {
      process.kill(this.#pid, "SIGKILL");
    } catch {
      // The browser has already ended.
    }
  }

  /** Ends a browser that isn't used. */
  dismiss(): void {
    this.kill();
    for (const descriptor of [this.#line, this.#life]) closeSync(descriptor);
  }
}

/** Records the browser's command, so that the launcher can start the next browser early. */
export async function recordBrowserStart(
  path: string,
  command: readonly string[],
  places: StartParameters,
): Promise<void> {
  // To find out whether this process has ended, the launcher needs Linux's list of processes.
  if (process.platform !== "linux" || command.some((word) => word.includes("\n"))) return;
  const draft = `${path}.draft`;
  await writeFile(draft, `${process.pid}\n${templateOf(command, places)}`, { mode: 0o600 });
  await rename(draft, path);
}

function templateOf(command: readonly string[], { port, opening }: StartParameters): string {
  return command.join("\n").replace(`127.0.0.1:${port}`, "127.0.0.1:{port}").replace(opening, "{opening}");
}

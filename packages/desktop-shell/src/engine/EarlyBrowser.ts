import { closeSync } from "node:fs";
import { rename, writeFile } from "node:fs/promises";
import { Socket } from "node:net";

/** In this the launcher of an installed copy says what it has started. */
const VARIABLE = "ZORVY_EARLY_BROWSER";

/** What the browser's command names anew at each start. */
export interface Places {
  /** That of the server for the pages. */
  port: number;
  /** The id of the opening with which the first window begins. */
  opening: string;
}

/**
 * A browser that was started beside this process, from the note of an earlier start. Its first window asks the server's
 * socket, which was opened with it, and waits there.
 */
export class EarlyBrowser {
  readonly opening: string;
  /** The file descriptor of a socket that listens already. */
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

  /** Returns it to the first who asks. */
  static take(): EarlyBrowser | undefined {
    const text = process.env[VARIABLE];
    // What this process starts has nothing to do with it.
    delete process.env[VARIABLE];
    return text ? new EarlyBrowser(text) : undefined;
  }

  /** Whether it was started by this command. */
  isStartedBy(command: readonly string[], places: Places): boolean {
    return this.#template === templateOf(command, places);
  }

  /** The line for the devtools protocol, and the browser's end. */
  connect(): { line: Socket; exited: Promise<void> } {
    const life = new Socket({ fd: this.#life, readable: true, writable: false }).resume();
    const exited = new Promise<void>((resolve) => life.on("error", () => {}).on("close", () => resolve()));
    return { line: new Socket({ fd: this.#line, readable: true, writable: true }), exited };
  }

  kill(): void {
    try {
      process.kill(this.#pid, "SIGKILL");
    } catch {
      // It has ended by itself.
    }
  }

  /** Ends a browser that nobody has connected to. */
  dismiss(): void {
    this.kill();
    for (const descriptor of [this.#line, this.#life]) closeSync(descriptor);
  }
}

/** Lets the launcher start the next browser by the same command, once this process has ended. */
export async function noteStart(path: string, command: readonly string[], places: Places): Promise<void> {
  // The launcher tells by Linux's list of processes whether this one has ended.
  if (process.platform !== "linux" || command.some((word) => word.includes("\n"))) return;
  const draft = `${path}.draft`;
  await writeFile(draft, `${process.pid}\n${templateOf(command, places)}`, { mode: 0o600 });
  await rename(draft, path);
}

function templateOf(command: readonly string[], { port, opening }: Places): string {
  return command.join("\n").replace(`127.0.0.1:${port}`, "127.0.0.1:{port}").replace(opening, "{opening}");
}

import { randomUUID } from "node:crypto";
import { chmodSync, linkSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

/** Who holds the lock. */
export interface Holder {
  pid: number;
  /** When the process started, where the system tells. Numbers of processes come round again. */
  started: string;
  /** The socket at which it hears of later starts. */
  address: string;
  /** Whoever shows this text there can read the lock, and so is the same user. */
  secret: string;
}

const PREFIX = "instance-";

/**
 * Lets one process at a time use a folder, also when several ask at the same moment, and after a holder has crashed.
 *
 * Every taking creates a file with the next number, and the highest number counts. Creating a file that exists fails,
 * so only one process can follow a holder that has gone.
 */
export class InstanceLock {
  readonly #folder: string;
  #own: number | undefined;

  constructor(folder: string) {
    this.#folder = folder;
  }

  /**
   * Returns who holds the lock now: this process when `isOwn`. Throws when nobody does and the folder takes no files.
   */
  acquire(): { isOwn: boolean; holder: Holder } {
    mkdirSync(this.#folder, { recursive: true, mode: 0o700 });
    try {
      // Whoever made it by hand has let others in.
      chmodSync(this.#folder, 0o700);
    } catch {
      // Some disks know no permissions.
    }
    for (;;) {
      const last = this.#numbers().at(-1) ?? 0;
      const current = last ? this.#read(last) : undefined;
      if (last && last === this.#own) return { isOwn: true, holder: current! };
      if (current && isRunning(current)) return { isOwn: false, holder: current };
      const { pid } = process;
      const holder = { pid, started: startOf(pid), address: socketAddress(), secret: randomUUID() };
      if (!this.#create(last + 1, holder)) continue;
      // Another process may have looked before the last file appeared and come late with a lower number.
      if (this.#numbers().at(-1) !== last + 1) {
        rmSync(this.#path(last + 1), { force: true });
        continue;
      }
      this.#own = last + 1;
      // A holder that was killed has left its socket behind.
      if (current && process.platform !== "win32") rmSync(current.address, { force: true });
      for (const number of this.#numbers()) if (number <= last) rmSync(this.#path(number), { force: true });
      return { isOwn: true, holder };
    }
  }

  /** Who else holds the lock now, if anybody does. */
  findOther(): Holder | undefined {
    const last = this.#numbers().at(-1);
    const holder = last && last !== this.#own ? this.#read(last) : undefined;
    return holder && isRunning(holder) ? holder : undefined;
  }

  /** The file stays, empty, so that the numbers go on rising. */
  release(): void {
    if (this.#own === undefined) return;
    try {
      writeFileSync(this.#path(this.#own), "");
    } catch {
      // The disk takes nothing any more. The lock is free all the same once this process has ended.
    }
    this.#own = undefined;
  }

  #create(number: number, holder: Holder): boolean {
    // The file must appear with its content at once, or another process could take it for an abandoned one.
    const draft = join(this.#folder, `.${randomUUID()}`);
    try {
      writeFileSync(draft, JSON.stringify(holder), { mode: 0o600 });
      linkSync(draft, this.#path(number));
      return true;
    } catch (error: any) {
      if (error.code === "EEXIST") return false;
      throw error;
    } finally {
      rmSync(draft, { force: true });
    }
  }

  #read(number: number): Holder | undefined {
    try {
      return JSON.parse(readFileSync(this.#path(number), "utf8"));
    } catch {
      return undefined;
    }
  }

  #numbers(): number[] {
    return readdirSync(this.#folder)
      .filter((name) => name.startsWith(PREFIX))
      .map((name) => Number(name.slice(PREFIX.length)))
      .sort((a, b) => a - b);
  }

  #path(number: number): string {
    return join(this.#folder, PREFIX + number);
  }
}

/** Short, since the system allows a socket's path about a hundred characters. */
function socketAddress(): string {
  const name = `zorvy-${randomUUID()}`;
  return process.platform === "win32" ? `\\\\.\\pipe\\${name}` : join(tmpdir(), name);
}

function isRunning({ pid, started }: Holder): boolean {
  try {
    process.kill(pid, 0);
  } catch (error: any) {
    if (error.code === "ESRCH") return false;
  }
  return started === startOf(pid);
}

function startOf(pid: number): string {
  if (process.platform !== "linux") return "";
  try {
    // The 22nd field; the second is the program's name, which may hold spaces.
    const fields = readFileSync(`/proc/${pid}/stat`, "utf8").split(") ").at(-1)!.split(" ");
    // A process that was killed stays listed as a zombie until its parent has looked.
    return fields[0] === "Z" ? "" : fields[19]!;
  } catch {
    return "";
  }
}

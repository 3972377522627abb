import { randomUUID } from "node:crypto";
import { chmodSync, linkSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

/** The process that holds the lock. */
export interface LockHolder {
  pid: number;
  /** When the process started, if the system reports it. Needed because process ids are reused. */
  started: string;
  /** The socket on which it receives second launches. */
  address: string;
  /** Only the same user can read the lock, so a message that contains this secret comes from the same user. */
  secret: string;
}

const PREFIX = "instance-";

/**
 * Lets only one process at a time use a folder, even if several request it simultaneously, and after its holder has
 * crashed.
 *
 * To take the lock, a process creates a file with the next number; the highest number counts. As creating an existing
 * file fails, only one process can replace a holder that has ended.
 */
export class InstanceLock {
  readonly #folder: string;
  #own: number | undefined;

  constructor(folder: string) {
    this.#folder = folder;
  }

  /**
   * Returns the current holder; `isOwn` means that it is this process. Throws if the lock is free, but the folder isn't
   * writable.
   */
  acquire(): { isOwn: boolean; holder: LockHolder } {
    mkdirSync(this.#folder, { recursive: true, mode: 0o700 });
    try {
      // A folder that was created manually may be readable for others.
      chmodSync(this.#folder, 0o700);
    } catch {
      // Some file systems don't support permissions.
    }
    for (;;) {
      const last = this.#numbers().at(-1) ?? 0;
      const current = last ? this.#read(last) : undefined;
      if (last && last === this.#own) return { isOwn: true, holder: current! };
      if (current && isRunning(current)) return { isOwn: false, holder: current };
      const { pid } = process;
      const holder = { pid, started: startOf(pid), address: socketAddress(), secret: randomUUID() };
      if (!this.#create(last + 1, holder)) continue;
      // Another process may have read the numbers before the last file was created, and then created a lower one.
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

  /** Returns the other process that holds the lock, if any. */
  findOther(): LockHolder | undefined {
    const last = this.#numbers().at(-1);
    const holder = last && last !== this.#own ? this.#read(last) : undefined;
    return holder && isRunning(holder) ? holder : undefined;
  }

  /** The file is emptied, but not deleted, so that the numbers continue to increase. */
  release(): void {
    if (this.#own === undefined) return;
    try {
      writeFileSync(this.#path(this.#own), "");
    } catch {
      // The disk is full. The lock is free as soon as this process has ended.
    }
    this.#own = undefined;
  }

  #create(number: number, holder: LockHolder): boolean {
    // Created atomically: other processes would take an empty file for a released lock.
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

  #read(number: number): LockHolder | undefined {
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

/** Short, because the system limits a socket's path to about a hundred characters. */
function socketAddress(): string {
  const name = `zorvy-${randomUUID()}`;
  return process.platform === "win32" ? `\\\\.\\pipe\\${name}` : join(tmpdir(), name);
}

function isRunning({ pid, started }: LockHolder): boolean {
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
    // The start time is the 22nd field. The second is the program's name, which may contain spaces.
    const fields = readFileSync(`/proc/${pid}/stat`, "utf8").split(") ").at(-1)!.split(" ");
    // A killed process stays listed as a zombie until its parent has read its status.
    return fields[0] === "Z" ? "" : fields[19]!;
  } catch {
    return "";
  }
}

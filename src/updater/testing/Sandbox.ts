import { type ChildProcess, execFile, type SpawnOptions, spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { chownSync, mkdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { promisify } from "node:util";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";

const run = promisify(execFile);

const USER = 1234;
const TOOLS = ["unshare", "nsenter", "setpriv", "dpkg", "dbus-daemon", "dbus-send", "pkexec", "pkill"];

/**
 * Adds a temporary layer over the folders that packages change. Starts a system bus and an authorization service, which
 * allows everything unless the file /etc/refuse exists.
 */
const SET_UP = `set -e
mount -t tmpfs tmpfs "$1"
for part in etc opt usr var; do
  mkdir -p "$1/$part/upper" "$1/$part/work"
  mount -t overlay overlay -o "lowerdir=/$part,upperdir=$1/$part/upper,workdir=$1/$part/work" "/$part"
done
mount -t tmpfs tmpfs /run
mkdir -p /run/dbus /etc/polkit-1/rules.d
echo "tester:x:${USER}:${USER}::$2:/bin/sh" >> /etc/passwd
echo "tester:x:${USER}:" >> /etc/group
cat > /etc/polkit-1/rules.d/00-sandbox.rules << 'END'
polkit.addRule(function () {
  try {
    polkit.spawn(["test", "!", "-e", "/etc/refuse"]);
    return polkit.Result.YES;
  } catch (error) {
    return polkit.Result.NO;
  }
});
END
dbus-daemon --system --fork --nopidfile
/usr/lib/polkit-1/polkitd --no-debug > /dev/null 2>&1 &
until dbus-send --system --print-reply --dest=org.freedesktop.DBus / org.freedesktop.DBus.NameHasOwner \\
  string:org.freedesktop.PolicyKit1 2> /dev/null | grep -q true; do sleep 0.05; done
echo ready
cat > /dev/null`;

/** Returns why packages can't be installed in a sandbox here, or undefined if they can. */
export function findSandboxObstacle(): string | undefined {
  if (process.platform !== "linux" || process.getuid?.() !== 0) return "only the administrator of a Linux can";
  const missing = TOOLS.filter((tool) => spawnSync("sh", ["-c", `command -v ${tool}`]).status !== 0);
  if (missing.length) return `there is no ${missing.join(", ")}`;
  const attempt =
    "mount -t tmpfs tmpfs /mnt && mkdir /mnt/a /mnt/b && mount -t overlay o -o lowerdir=/etc,upperdir=/mnt/a,workdir=/mnt/b /etc";
  const { status } = spawnSync("unshare", ["--mount", "--pid", "--fork", "--mount-proc", "sh", "-c", attempt]);
  return status === 0 ? undefined : "the system allows no file systems of one's own";
}

/**
 * A copy of this system in which packages can really be installed by a user with pkexec. Its changes are invisible
 * outside, and are deleted with it. Its processes end with it.
 */
export class Sandbox {
  /** The home folder of its user, which is also visible outside. */
  readonly home: string;
  readonly #keeper: ChildProcess;
  /** The ID of its first process. */
  readonly #pid: string;

  private constructor(home: string, keeper: ChildProcess) {
    this.home = home;
    this.#keeper = keeper;
    const { pid } = keeper;
    this.#pid = readFileSync(`/proc/${pid}/task/${pid}/children`, "utf8").trim();
  }

  static async start(): Promise<Sandbox> {
    const folder = temporaryFolder();
    const [layers, home] = [join(folder, "layers"), join(folder, "home")] as const;
    for (const each of [layers, home]) mkdirSync(each);
    chownSync(home, USER, USER);
    await run("chmod", ["755", folder]);
    const words = [
      "--mount",
      "--pid",
      "--fork",
      "--mount-proc",
      "--kill-child",
      "sh",
      "-c",
      SET_UP,
      "sh",
      layers,
      home,
    ];
    const keeper = spawn("unshare", words, { stdio: ["pipe", "pipe", "inherit"] });
    const [answer] = await Promise.race([once(keeper.stdout, "data"), once(keeper, "exit")]);
    if (String(answer) !== "ready\n") throw new Error("The sandbox can't be set up");
    return new Sandbox(home, keeper);
  }

  /** Returns the path of a sandbox file outside the sandbox. */
  pathOf(path: string): string {
    return join("/proc", this.#pid, "root", path);
  }

  /** Starts a program as the sandbox's user. */
  spawn(command: readonly string[], options: SpawnOptions = {}): ChildProcess {
    return spawn("nsenter", [...this.#enter, ...AS_USER, ...command], { ...options, env: this.#environment });
  }

  /** Runs a program as the sandbox's user and returns its output. */
  async run(...command: string[]): Promise<string> {
    return (await run("nsenter", [...this.#enter, ...AS_USER, ...command], { env: this.#environment })).stdout;
  }

  async runAsAdministrator(...command: string[]): Promise<string> {
    return (await run("nsenter", [...this.#enter, ...command])).stdout;
  }

  /**
   * Makes dpkg assume that no packages are installed. Installing packages without dependencies then takes half the
   * time, because dpkg doesn't read the files of all others.
   */
  async forgetPackages(): Promise<void> {
    const script = `cd /var/lib && mount -t tmpfs tmpfs dpkg && cd dpkg && mkdir info updates triggers && touch status`;
    await this.runAsAdministrator("sh", "-c", script);
  }

  async stop(): Promise<void> {
    const ended = once(this.#keeper, "exit");
    this.#keeper.kill("SIGKILL");
    await ended;
  }

  get #enter(): string[] {
    return ["--target", this.#pid, "--mount", "--pid", "--wd=/", "--"];
  }

  get #environment(): NodeJS.ProcessEnv {
    return { PATH: process.env.PATH, HOME: this.home };
  }
}

const AS_USER = ["setpriv", `--reuid=${USER}`, `--regid=${USER}`, "--clear-groups"];

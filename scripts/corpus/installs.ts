import { execFileSync, spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import {
  chmodSync,
  copyFileSync,
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { basename, dirname, join, resolve } from "node:path";
import { setTimeout } from "node:timers/promises";
import { makeDocument } from "@zorvy/main/testing";
import { workbookFile } from "@zorvy/workbook/testing";

const CERTIFICATES = "/etc/ssl/certs/ca-certificates.crt";
/** The display of the user in the bare system. */
const DISPLAY = ":77";

/**
 * Creates a minimal Debian system with an ordinary user and a browser: installs RELEASE... [tests]. This user starts
 * the application from its sources and opens a file, runs the tests of one folder (all with "tests"), installs the
 * package, opens both kinds of files by a double click, and removes the package. Requires root, debootstrap, Xvfb,
 * xdotool and a package in dist/packages. The environment variable MIRROR is another source of Debian's packages.
 */
export default async function testInstallation(words: string[]): Promise<void> {
  const releases = words.filter((word) => word !== "tests");
  if (!releases.length) throw new Error("usage: npm run corpus -- installs bookworm|trixie... [tests]");
  for (const release of releases) {
    const system = new BareSystem(release);
    try {
      await system.prepare();
      await system.tryOut(words.includes("tests") ? "" : "-- packages/ranges");
      console.log(`${release}: starts, is tested, installed, opens both kinds of file, and goes without a trace`);
    } catch (error) {
      console.log(`${release} FAILED: ${error}`);
      process.exitCode = 1;
    } finally {
      system.remove();
    }
  }
}

class BareSystem {
  readonly #root = mkdtempSync(join(tmpdir(), "installs-"));
  readonly #mounts: string[] = [];
  #display: ReturnType<typeof spawn> | undefined;

  constructor(readonly release: string) {}

  async prepare(): Promise<void> {
    const root = this.#root;
    const mirror = process.env.MIRROR ? [process.env.MIRROR] : [];
    execFileSync("debootstrap", ["--variant=minbase", this.release, root, ...mirror], { stdio: "ignore" });
    // Disables syncing to disk, which takes most of the time. The system needn't survive a crash.
    writeFileSync(join(root, "etc/dpkg/dpkg.cfg.d/unsafe-io"), "force-unsafe-io\n");
    this.#mount("proc", "proc", "-t", "proc");
    chmodSync(root, 0o755);
    // Mounts below this folder must not appear in the host's own folder.
    this.#mount("/dev", "dev", "--bind");
    execFileSync("mount", ["--make-private", join(root, "dev")]);
    this.#mount("tmpfs", "dev/shm", "-t", "tmpfs");
    mkdirSync(join(root, "tmp/.X11-unix"));
    this.#mount("/tmp/.X11-unix", "tmp/.X11-unix", "--bind");
    copyFileSync("/etc/resolv.conf", join(root, "etc/resolv.conf"));
    this.#run(
      "root",
      "apt-get -qq update && apt-get -qq install -y --no-install-recommends git chromium chromium-sandbox zenity xdg-utils openbox",
    );
    this.#installNode();
    if (existsSync(CERTIFICATES)) this.#copy(CERTIFICATES, CERTIFICATES);
    this.#run("root", "useradd -m anna");
    execFileSync("git", ["clone", "-q", "--no-hardlinks", ".", join(root, "home/anna/source")]);
    const documents = join(root, "home/anna");
    writeFileSync(join(documents, "report.docx"), makeDocument(["Report"]));
    writeFileSync(join(documents, "budget.xlsx"), await workbookFile());
    this.#run("root", "chown -R anna: /home/anna");
    this.#display = spawn("Xvfb", [DISPLAY, "-ac", "-screen", "0", "1600x1000x24"], { stdio: "ignore" });
  }

  async tryOut(tests: string): Promise<void> {
    await this.#open("cd source && npm start -- ../report.docx", "report", () => this.#offersSources());
    this.#run("anna", `cd source && npm test ${tests}`);
    const packages = resolve("dist/packages");
    const name = readdirSync(packages).find((file) => file.endsWith(".deb"))!;
    this.#copy(join(packages, name), `/tmp/${name}`);
    this.#run("root", `apt-get -qq install -y /tmp/${name}`);
    // Running from the sources adds an entry to the user's menus, which the first start of the installed application
    // removes.
    const application = basename(name).split("_")[0]!;
    await this.#open(`rm -r source && ${application} report.docx`, "report", () => !this.#offersSources());
    await this.#open("xdg-open report.docx", "report");
    await this.#open("xdg-open budget.xlsx", "budget");
    this.#run("root", `apt-get -qq purge -y ${application}`);
    const left = this.#run(
      "root",
      `find / -xdev -path '*${application}*' -not -path '*/dpkg/*' -not -path '/home/*' -not -path '/tmp/*'`,
    );
    if (left) throw new Error(`The package has left ${left}`);
  }

  remove(): void {
    this.#display?.kill();
    for (const path of this.#mounts.reverse()) spawnSync("umount", ["-l", path]);
    rmSync(this.#root, { recursive: true, force: true });
  }

  /** Whether the user's menus contain the application that runs from its sources. */
  #offersSources(): boolean {
    const folder = join(this.#root, "home/anna/.local/share/applications");
    const files = existsSync(folder) ? readdirSync(folder) : [];
    return files.some((name) => `${name}\n${readFileSync(join(folder, name), "utf8")}`.includes("-local.desktop"));
  }

  /**
   * Runs a command until there is a window with this title and `isDone` returns `true`, and then ends all processes of
   * the user.
   */
  async #open(command: string, title: string, isDone = () => true): Promise<void> {
    const program = spawn("chroot", this.#words("anna", command), { stdio: ["ignore", "pipe", "pipe"] });
    let output = "";
    for (const stream of [program.stdout, program.stderr]) stream.on("data", (text) => (output += text));
    const words = ["600", "xdotool", "search", "--sync", "--onlyvisible", "--name", `^${title}`];
    const search = spawn("timeout", words, { env: { ...process.env, DISPLAY }, stdio: "ignore" });
    program.on("exit", (status) => status && search.kill());
    const [status] = await once(search, "exit");
    for (let turn = 0; status === 0 && !isDone(); turn++) {
      if (turn === 1200) throw new Error(`“${command}” leaves the user's menus as they were`);
      await setTimeout(500);
    }
    this.#run("root", "pkill -u anna || true");
    if (status !== 0) throw new Error(`“${command}” shows no window for ${title}:\n${output}`);
  }

  #run(user: string, command: string): string {
    return execFileSync("chroot", this.#words(user, command), { encoding: "utf8", stdio: ["ignore", "pipe", "pipe"] });
  }

  #words(user: string, command: string): string[] {
    const registry = execFileSync("npm", ["config", "get", "registry"], { encoding: "utf8" }).trim();
    const settings = `DISPLAY=${DISPLAY} DEBIAN_FRONTEND=noninteractive npm_config_registry=${registry} NODE_EXTRA_CA_CERTS=${CERTIFICATES}`;
    const inHome = user === "root" ? "cd /" : `cd /home/${user}`;
    return [this.#root, "su", "-", user, "-c", `export ${settings}; ${inHome} && ${command}`];
  }

  /** Copies the Node.js of the host, because that of the release may be too old. */
  #installNode(): void {
    const modules = join(dirname(process.execPath), "../lib/node_modules/npm");
    this.#copy(process.execPath, "/usr/local/bin/node");
    cpSync(modules, join(this.#root, "usr/local/lib/node_modules/npm"), { recursive: true });
    this.#run("root", "ln -s ../lib/node_modules/npm/bin/npm-cli.js /usr/local/bin/npm");
  }

  #copy(from: string, to: string): void {
    mkdirSync(dirname(join(this.#root, to)), { recursive: true });
    copyFileSync(from, join(this.#root, to));
  }

  #mount(from: string, to: string, ...words: string[]): void {
    const path = join(this.#root, to);
    execFileSync("mount", [...words, from, path]);
    this.#mounts.push(path);
  }
}

import { spawn } from "node:child_process";
import { readlinkSync } from "node:fs";
import { connect } from "node:net";
import { join } from "node:path";
import type { Duplex, Readable, Writable } from "node:stream";
import { localeVariables } from "../system/localeVariables.ts";
import { DevtoolsConnection } from "./DevtoolsConnection.ts";
import type { EarlyBrowser, StartParameters } from "./EarlyBrowser.ts";
import { isProfilePrepared, prepareProfile } from "./prepareProfile.ts";

export interface BrowserOptions {
  /** The name of the application. Its desktop entry provides the windows' icon and their group in the task bar. */
  name: string;
  executable: string;
  /** The folder for the data of pages. Only one browser at a time can use it. */
  profile: string;
  /** The folder for memory dumps of crashed processes. They are never sent. */
  crashDumps: string;
  flags: readonly string[];
  /** Whether the browser ends when the process group of this process is killed. */
  sharesGroup?: boolean;
  /** The address of a window to open at startup, which is faster than requesting it later. */
  firstWindow?: string;
  /** A browser that is already running. It is used if its command line is the required one, and ended otherwise. */
  early?: { browser: EarlyBrowser; places: StartParameters };
}

/** A running browser, whichever process has started it. */
interface RunningBrowser {
  input: Readable;
  output: Writable;
  exited: Promise<void>;
  kill(): void;
}

const UNWANTED_FEATURES = [
  // Otherwise, pages would be kept after a navigation, with their ports open.
  "BackForwardCache",
  // Modules loaded this way are compiled again at every start, although the profile contains their compiled code.
  "BackgroundResourceFetch",
  // Before loading the first script, the browser would read a long list of scripts that many websites share.
  "CacheSharingForPervasiveResources",
  "MediaRouter",
  "OptimizationHints",
  // Every thread would keep freed memory for later allocations: ten megabytes per page, without any gain in speed.
  "PartitionAllocLargeThreadCacheSize",
  // An additional process for the next window, which may never open.
  "SpareRendererForSitePerProcess",
  // Disabled here, too, because guest windows don't use the preferences below.
  "Translate",
];

const QUIET_FLAGS = [
  "--no-first-run",
  "--no-default-browser-check",
  "--no-pings",
  "--disable-background-networking",
  "--disable-component-update",
  "--disable-default-apps",
  "--disable-domain-reliability",
  "--disable-extensions",
  "--disable-session-crashed-bubble",
  "--hide-crash-restore-bubble",
  // Touch gestures must neither navigate nor reload a page.
  "--overscroll-history-navigation=0",
  "--pull-to-refresh=0",
  "--disable-sync",
  "--metrics-recording-only",
  "--password-store=basic",
  "--use-mock-keychain",
  // A covered window continues at full speed, and the browser never offers to close a busy one.
  "--disable-backgrounding-occluded-windows",
  "--disable-background-timer-throttling",
  "--disable-renderer-backgrounding",
  "--disable-hang-monitor",
  `--disable-features=${UNWANTED_FEATURES.join(",")}`,
];

const THRIFTY_FLAGS = [
  // An idle page frees memory after seconds instead of half a minute, in small steps. While it starts, it has little
  // garbage, so a larger heap avoids frequent collections.
  "--js-flags=--memory-reducer-delay-ms=2000 --gc-memory-reducer-start-delay-ms=2000 --min-semi-space-size=8",
  // Only on Linux, the network process has no sandbox that would be lost.
  ...(process.platform === "linux" ? ["--enable-features=NetworkServiceInProcess2"] : []),
];

/** Enough for the few lines in which a browser explains why it can't start. */
const LAST_WORDS_LENGTH = 800;
const HAND_OVER_LIMIT_MS = 1000;
const CLOSE_LIMIT_MS = 3000;

/** The running browser. It ends with this process, however that ends. */
export class BrowserProcess {
  readonly connection: DevtoolsConnection;
  readonly exited: Promise<void>;
  /** The command that starts it, as typed in a shell. */
  readonly command: readonly string[];
  readonly #process: RunningBrowser;
  readonly #options: BrowserOptions;
  #lastWords = "";

  constructor(options: BrowserOptions) {
    this.#options = options;
    const flags = [...QUIET_FLAGS, ...THRIFTY_FLAGS, ...options.flags];
    flags.push(`--user-data-dir=${options.profile}`, "--remote-debugging-pipe");
    // In both cases, the browser continues to run without windows.
    if (options.firstWindow) flags.push(...windowFlags(options.firstWindow), "--keep-alive-for-test");
    else flags.push("--no-startup-window");
    const variables = {
      CHROME_DESKTOP: `${options.name}.desktop`,
      BREAKPAD_DUMP_LOCATION: options.crashDumps,
      ...localeVariables(),
    };
    const assignments = Object.entries(variables).map(([name, value]) => `${name}=${value}`);
    this.command = [...assignments, options.executable, ...flags];
    this.#process = this.#takeOver() ?? this.#spawn(flags, variables);
    this.exited = this.#process.exited;
    this.connection = new DevtoolsConnection(this.#process.input, this.#process.output);
  }

  #takeOver(): RunningBrowser | undefined {
    const { early, profile } = this.#options;
    if (!early) return;
    const { browser, places } = early;
    if (!browser.isStartedBy(this.command, places) || !isProfilePrepared(profile)) return void browser.dismiss();
    const { line, exited } = browser.connect();
    return { input: line, output: line, exited, kill: () => browser.kill() };
  }

  #spawn(flags: string[], variables: NodeJS.ProcessEnv): RunningBrowser {
    prepareProfile(this.#options.profile);
    const program = spawn(this.#options.executable, flags, {
      stdio: ["ignore", "ignore", "pipe", "pipe", "pipe"],
      // A signal to all processes of a terminal or session would end the browser immediately, and lose unsaved work.
      detached: process.platform !== "win32" && !this.#options.sharesGroup,
      env: { ...process.env, ...variables },
    });
    const exited = new Promise<void>((resolve) => {
      program.on("exit", () => resolve());
      program.on("error", () => resolve());
    });
    const [, , , output, input] = program.stdio;
    program.stderr!.setEncoding("utf8").on("data", (text) => {
      this.#lastWords = (this.#lastWords + text).slice(-LAST_WORDS_LENGTH);
    });
    return { input: input as Duplex, output: output as Duplex, exited, kill: () => program.kill("SIGKILL") };
  }

  /** Its latest error messages. */
  get lastWords(): string {
    return this.#lastWords.trim();
  }

  get profile(): string {
    return this.#options.profile;
  }

  /**
   * Opens a window without browser controls. The debugging connection can't do that, only a second launch of the
   * browser.
   */
  async openWindow(address: string, isPrivate: boolean): Promise<void> {
    const words = [...windowFlags(address, isPrivate), `--user-data-dir=${this.#options.profile}`];
    if (await this.#handOver(words)) return;
    spawn(this.#options.executable, [...this.#options.flags, ...words], { stdio: "ignore" }).on("error", () => {});
  }

  async close(): Promise<void> {
    this.connection.browser.tell("Browser.close");
    const timer = setTimeout(() => this.#process.kill(), CLOSE_LIMIT_MS);
    await this.exited;
    clearTimeout(timer);
  }

  /**
   * Sends the message that a second launch of the browser would send, without the 0.2 s that starting a process takes.
   */
  #handOver(words: string[]): Promise<boolean> {
    if (process.platform === "win32") return Promise.resolve(false);
    return new Promise((resolve) => {
      let address: string;
      try {
        address = readlinkSync(join(this.#options.profile, "SingletonSocket"));
      } catch {
        return resolve(false);
      }
      const socket = connect(address);
      socket.setTimeout(HAND_OVER_LIMIT_MS, () => socket.destroy());
      socket.on("connect", () => socket.write(["START", process.cwd(), this.#options.executable, ...words].join("\0")));
      socket.on("data", (answer) => {
        resolve(answer.toString().startsWith("ACK"));
        socket.destroy();
      });
      socket.on("error", () => resolve(false));
      socket.on("close", () => resolve(false));
    });
  }
}

function windowFlags(address: string, isPrivate = false): string[] {
  return [
    `--app=${address}`,
    // Hides the warning about the browser's command-line switches.
    "--test-type",
    // A guest window is as private as an incognito one, which would be dark until its page has loaded. After a guest
    // window, the browser would ask which profile to use, so the other windows name it.
    isPrivate ? "--guest" : "--profile-directory=Default",
  ];
}

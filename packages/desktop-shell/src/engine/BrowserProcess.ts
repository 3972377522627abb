import { spawn } from "node:child_process";
import { readlinkSync } from "node:fs";
import { connect } from "node:net";
import { join } from "node:path";
import type { Duplex, Readable, Writable } from "node:stream";
import { localeVariables } from "../system/localeVariables.ts";
import { DevtoolsConnection } from "./DevtoolsConnection.ts";
import type { EarlyBrowser, Places } from "./EarlyBrowser.ts";
import { isPrepared, prepareProfile } from "./prepareProfile.ts";

export interface BrowserOptions {
  /** The application's. Its desktop entry gives the windows their icon and their place in the task bar. */
  name: string;
  executable: string;
  /** Where it keeps what pages store. One browser at a time may use it. */
  profile: string;
  /** Where it leaves the memory of a process that crashed. Nothing of that is sent anywhere. */
  crashDumps: string;
  flags: readonly string[];
  /** Whether whoever ends this process with its group ends the browser, too. */
  sharesGroup?: boolean;
  /** The address of a window that it opens as it starts, which is sooner than it can be asked to. */
  firstWindow?: string;
  /** One that runs already. It is taken over if it is what would be started now, and ended otherwise. */
  early?: { browser: EarlyBrowser; places: Places };
}

/** A browser that runs, whoever has started it. */
interface RunningBrowser {
  input: Readable;
  output: Writable;
  exited: Promise<void>;
  kill(): void;
}

const UNWANTED_FEATURES = [
  // Pages that have been left are gone for good; their ports close.
  "BackForwardCache",
  // Modules that are fetched this way are compiled anew at every start, although the profile has their code.
  "BackgroundResourceFetch",
  // Before the first script is fetched, the browser would read a long list of scripts that many sites share.
  "CacheSharingForPervasiveResources",
  "MediaRouter",
  "OptimizationHints",
  // Every thread keeps freed memory for its next pieces, up to large ones: ten megabytes of a page, and no key is
  // faster for it.
  "PartitionAllocLargeThreadCacheSize",
  // A process that waits for the next window, which may never come.
  "SpareRendererForSitePerProcess",
  // Guests don't have the preferences below.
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
  // Fingers on a touch screen neither leave a page nor load it again.
  "--overscroll-history-navigation=0",
  "--pull-to-refresh=0",
  "--disable-sync",
  "--metrics-recording-only",
  "--password-store=basic",
  "--use-mock-keychain",
  // A window at work behind others keeps its pace, and one that is busy is never offered to be killed.
  "--disable-backgrounding-occluded-windows",
  "--disable-background-timer-throttling",
  "--disable-renderer-backgrounding",
  "--disable-hang-monitor",
  `--disable-features=${UNWANTED_FEATURES.join(",")}`,
];

const THRIFTY_FLAGS = [
  // A page that rests gives its garbage back after seconds, and not after half a minute. It does so in small steps.
  // While it starts it has little garbage, and isn't stopped again and again to look for some.
  "--js-flags=--memory-reducer-delay-ms=2000 --gc-memory-reducer-start-delay-ms=2000 --min-semi-space-size=8",
  // Only on Linux has the process for the network no sandbox that would be lost with it.
  ...(process.platform === "linux" ? ["--enable-features=NetworkServiceInProcess2"] : []),
];

/** Enough for the few lines in which a browser says why it can't start. */
const LAST_WORDS_LENGTH = 800;
const HAND_OVER_LIMIT_MS = 1000;
const CLOSE_LIMIT_MS = 3000;

/** The running browser. It ends with this process, however that ends. */
export class BrowserProcess {
  readonly connection: DevtoolsConnection;
  readonly exited: Promise<void>;
  /** What starts it, as a shell would be told. */
  readonly command: readonly string[];
  readonly #process: RunningBrowser;
  readonly #options: BrowserOptions;
  #lastWords = "";

  constructor(options: BrowserOptions) {
    this.#options = options;
    const flags = [...QUIET_FLAGS, ...THRIFTY_FLAGS, ...options.flags];
    flags.push(`--user-data-dir=${options.profile}`, "--remote-debugging-pipe");
    // Either way it outlasts its windows.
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
    if (!browser.isStartedBy(this.command, places) || !isPrepared(profile)) return void browser.dismiss();
    const { line, exited } = browser.connect();
    return { input: line, output: line, exited, kill: () => browser.kill() };
  }

  #spawn(flags: string[], variables: NodeJS.ProcessEnv): RunningBrowser {
    prepareProfile(this.#options.profile);
    const program = spawn(this.#options.executable, flags, {
      stdio: ["ignore", "ignore", "pipe", "pipe", "pipe"],
      // A signal to all processes of a terminal or session would end it at once, and unsaved work with its pages.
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

  /** What it has complained of last. */
  get lastWords(): string {
    return this.#lastWords.trim();
  }

  get profile(): string {
    return this.#options.profile;
  }

  /**
   * Opens a window without browser controls. It can't be asked for over the connection, only as a second start does.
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

  /** Says what a second start of the browser would say to the first, without the 0.2 s that such a start takes. */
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
    // Keeps a bar out of the window that would tell the user about the browser's switches.
    "--test-type",
    // A guest's window is as private as an incognito one, which would be dark until its page has come. After a guest,
    // the browser would ask who the next window is for.
    isPrivate ? "--guest" : "--profile-directory=Default",
  ];
}

import { execFile } from "node:child_process";
import { constants } from "node:fs";
import { access } from "node:fs/promises";
import { basename, dirname, extname, isAbsolute, join } from "node:path";
import { promisify } from "node:util";
import { hasErrorCode, sleep } from "@zorvy/utils";
import * as v from "valibot";
import { logUpdateEvent } from "../log/logUpdateEvent.ts";

/** Whether the system allows the updater to install. */
export type AuthorizationKind = "enabled" | "approvalRequired" | "bootstrapRequired" | "unavailable";

/** The status of a background program of macOS. */
export type DaemonStatus = "not-registered" | "enabled" | "requires-approval" | "not-found";

/** The system's list of background programs. All methods take the name of a property list. */
export interface DaemonService {
  status(name: string): Promise<DaemonStatus>;
  register(name: string): Promise<unknown>;
  unregister(name: string): Promise<unknown>;
}

export interface MacosUpdaterOptions {
  resourcesPath: string;
  /** The folder name of the helper application that contacts the daemon and opens the settings. */
  bundleName?: string;
  daemonPlistName?: string;
  service?: DaemonService;
  platform?: string;
  /** Replaced in tests, so that they don't wait. */
  wait?: (milliseconds: number) => Promise<unknown>;
}

type Command = "probe" | "openSettings";
type Outcome = "accepted" | "rejected" | "failed";

const TIME_LIMIT_MS = 10_000;
const MAX_ANSWER_BYTES = 1024;
const REJECTED = 65;
const PROBE_RETRY_MS = 10_000;
const POLL_DELAYS_MS = [100, 200, 400, 800, 1600];

const answers: Record<DaemonStatus, AuthorizationKind> = {
  enabled: "enabled",
  "requires-approval": "approvalRequired",
  "not-found": "bootstrapRequired",
  "not-registered": "unavailable",
};
const response = v.strictObject({
  command: v.picklist(["openSettings", "probe"]),
  status: v.picklist(["unavailable", "notRegistered", "enabled", "requiresApproval", "notFound"]),
});
const run = promisify(execFile);

/**
 * Manages the macOS daemon that installs updates: registers it, tests whether it responds, and opens the system
 * settings in which the user must allow it once. Other systems need no permission in advance.
 */
export class MacosUpdaterProvider {
  readonly #options: MacosUpdaterOptions;
  readonly #wait: (milliseconds: number) => Promise<unknown>;

  constructor(options: MacosUpdaterOptions) {
    this.#options = options;
    this.#wait = options.wait ?? sleep;
  }

  /** Returns the authorisation, and requests it if necessary. Never rejects. May take half a minute. */
  async authorize(): Promise<{ kind: AuthorizationKind }> {
    if (!this.#isMacOS) return { kind: "enabled" };
    const names = this.#names;
    return { kind: names ? await this.#authorize(names.daemon) : "unavailable" };
  }

  /** Returns whether the settings were opened. */
  async openSettings(): Promise<boolean> {
    return this.#isMacOS && !!this.#names && (await this.#ask("openSettings")) === "accepted";
  }

  get #isMacOS(): boolean {
    return (this.#options.platform ?? process.platform) === "darwin";
  }

  /** The paths of the daemon's files, or `undefined` if the build has no daemon. */
  get #names() {
    const { resourcesPath, bundleName = "", daemonPlistName: daemon = "" } = this.#options;
    const isName = (name: string, extension: string) => extname(name) === extension && basename(name) === name;
    if (!isAbsolute(resourcesPath) || !isName(bundleName, ".app") || !isName(daemon, ".plist")) return undefined;
    const contents = dirname(resourcesPath);
    return {
      daemon,
      plist: join(contents, "Library/LaunchDaemons", daemon),
      helper: join(resourcesPath, "updater/install-helper"),
      program: join(contents, "Helpers", bundleName, "Contents/MacOS/updater-provider"),
    };
  }

  async #authorize(daemon: string): Promise<AuthorizationKind> {
    let status = await this.#status("status", daemon);
    if (status === "enabled") return this.#probeTwice(daemon);
    if (status === "not-found") {
      status = await this.#forgetStale(daemon);
      if (status === "enabled") return "unavailable";
    }
    if (status !== "not-registered" && status !== "not-found") return status ? answers[status] : "unavailable";
    await this.#change("registration", (service) => service.register(daemon));
    for (const delay of POLL_DELAYS_MS) {
      await this.#wait(delay);
      status = await this.#status("register", daemon);
      if (status === "enabled" || status === "requires-approval") break;
    }
    if (status === "enabled") return (await this.#ask("probe")) === "accepted" ? "enabled" : "unavailable";
    return status ? answers[status] : "unavailable";
  }

  /** Retries once, because the daemon may just have been replaced. */
  async #probeTwice(daemon: string): Promise<AuthorizationKind> {
    const first = await this.#ask("probe");
    if (first !== "rejected") return first === "accepted" ? "enabled" : "unavailable";
    logUpdateEvent("authorization.provider.retry.scheduled", { command: "probe", delayMs: PROBE_RETRY_MS });
    await this.#wait(PROBE_RETRY_MS);
    const status = await this.#status("status", daemon);
    if (status !== "enabled") return status ? answers[status] : "unavailable";
    return (await this.#ask("probe")) === "accepted" ? "enabled" : "unavailable";
  }

  /**
   * Unregisters the daemon of a deleted copy of the application. Registering again only helps if the daemon's files
   * exist.
   */
  async #forgetStale(daemon: string): Promise<DaemonStatus | undefined> {
    const { plist, helper } = this.#names!;
    const isGone = await this.#change("unregistration", async (service) => {
      await access(plist, constants.R_OK);
      await access(helper, constants.X_OK);
      await service.unregister(daemon);
    });
    return isGone ? this.#status("unregister", daemon) : undefined;
  }

  async #status(operation: string, daemon: string): Promise<DaemonStatus | undefined> {
    const event = "authorization.macosService.request.completed";
    try {
      const status = await this.#service.status(daemon);
      logUpdateEvent(event, { operation, outcome: "response", status });
      return status;
    } catch (error) {
      logUpdateEvent(event, { operation, outcome: "failed" }, "warn", error);
      return;
    }
  }

  async #change(name: string, change: (service: DaemonService) => Promise<unknown>): Promise<boolean> {
    const event = `authorization.macosService.${name}.completed`;
    try {
      await change(this.#service);
      logUpdateEvent(event, { outcome: "requested" });
      return true;
    } catch (error) {
      logUpdateEvent(event, { outcome: "failed" }, "warn", error);
      return false;
    }
  }

  get #service(): DaemonService {
    const { service } = this.#options;
    if (!service) throw new Error("This build can't reach the system's daemons");
    return service;
  }

  /** Runs the program that talks to the daemon. */
  async #ask(command: Command): Promise<Outcome> {
    const { program, daemon } = this.#names!;
    const event = "authorization.provider.request.completed";
    logUpdateEvent("authorization.provider.request.started", { command, timeoutMs: TIME_LIMIT_MS });
    const limits = { timeout: TIME_LIMIT_MS, maxBuffer: MAX_ANSWER_BYTES, cwd: dirname(program), windowsHide: true };
    try {
      const { stdout } = await run(program, [command, daemon], { ...limits, encoding: "buffer" });
      const status = readResponse(stdout, command);
      logUpdateEvent(event, { command, outcome: status ? "accepted" : "invalidResponse", status: status ?? null });
      return status ? "accepted" : "failed";
    } catch (error) {
      const { killed, code, stdout } = error as { killed?: boolean; code?: unknown; stdout?: Buffer };
      const status = !killed && code === REJECTED ? readResponse(stdout, command) : undefined;
      const failureKind = killed ? "timeout" : hasErrorCode(error, "ENOENT") ? "executableMissing" : "process";
      const outcome = status ? { outcome: "rejected", status } : { outcome: "failed", failureKind };
      logUpdateEvent(event, { command, ...outcome }, "warn", error);
      return status ? "rejected" : "failed";
    }
  }
}

/** Returns the status from a response, or `undefined` if it is malformed or belongs to another command. */
function readResponse(bytes: Buffer | undefined, command: Command): string | undefined {
  try {
    const answer = v.parse(response, JSON.parse(new TextDecoder("utf-8", { fatal: true }).decode(bytes)));
    return answer.command === command ? answer.status : undefined;
  } catch {
    return;
  }
}

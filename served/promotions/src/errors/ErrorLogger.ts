import { CounterLineQueue, formatCounterVariables } from "@zorvy/services-menu";
import { staticSettingsStore } from "@zorvy/session-editor";
import { Destroyable } from "@zorvy/signals";
import { toError } from "@zorvy/utils";
import { pageAddress } from "../services/pageAddress.ts";
import {
  defaultSettings,
  ERROR_KINDS,
  type ErrorKind,
  type ErrorRecord,
  type ErrorSettings,
  type LoggedError,
} from "./ErrorSettings.ts";
import { matchExternalErrors } from "./outsideScripts.ts";

export const ERROR_LEVEL = { INFO: "info", DEBUG: "debug", WARN: "warn", ERROR: "error", FATAL: "fatal" } as const;

/** The globals that scripts of the operator use. */
const page = globalThis as {
  Lm?: { ErrorLogger?: typeof ErrorLogger; blocker?: boolean | number };
  LmStaticRegion?: string;
};

/** Properties that can be set on the error itself or in `LoggedError`. */
const DETAILS = [
  "service",
  "source",
  "type",
  "block",
  "additional",
  "level",
  "page",
  "method",
  "sourceMethod",
  "coordinates_gp",
] as const;

/**
 * Reports uncaught and logged errors of a web page to a counter. Scripts of the operator can create their own loggers,
 * with separate settings and limits:
 *
 *     const errors = new Lm.ErrorLogger();
 *     errors.initErrors({ clicks: "https://counter.example/clicks/click", project: "mine" });
 */
export class ErrorLogger extends Destroyable {
  readonly ERROR_LEVEL = ERROR_LEVEL;
  readonly #sent: Record<ErrorKind, number> = { client: 0, uncaught: 0, external: 0, script: 0 };
  readonly #awaited = new Set<string>();
  #settings: ErrorSettings = defaultSettings();
  #queue = new CounterLineQueue("");
  #hasBegun = false;

  /** Starts to listen for errors. Changes only the settings that are given. */
  initErrors(settings: Partial<ErrorSettings>): void {
    this.updateErrors(settings);
    const { uncaughtException, unhandledRejection, resourceFails } = this.#settings;
    if (this.#hasBegun || !uncaughtException) return;
    this.#hasBegun = true;
    const ended = new AbortController();
    const { signal } = ended;
    this.onDestroy(() => ended.abort());
    window.addEventListener("error", (event) => this.#handleError(event), { signal });
    if (resourceFails)
      window.addEventListener("error", (event) => this.#handleResource(event), { signal, capture: true });
    if (unhandledRejection) {
      window.addEventListener("unhandledrejection", (event) => this.#handleRejection(event), { signal });
    }
  }

  updateErrors(settings: Partial<ErrorSettings>): void {
    const before = this.#settings;
    this.#settings = { ...before, ...settings };
    const { clicks, beacon } = this.#settings;
    if (clicks === before.clicks && beacon === before.beacon) return;
    this.#queue.flush();
    this.#queue = new CounterLineQueue(clicks, beacon);
  }

  updateAdditional(additional: object): void {
    this.updateErrors({ additional: { ...this.#settings.additional, ...additional } });
  }

  /** Returns a setting as it appears in reports: empty values are empty strings, except for `null`. */
  getSetting(name: keyof ErrorSettings): unknown {
    const value = this.#settings[name];
    return value === null ? null : value || "";
  }

  getErrorSetting<Name extends keyof ErrorSettings>(name: Name): ErrorSettings[Name] {
    return this.#settings[name];
  }

  /** The unsent lines, and the timer that sends them. */
  get countersBatchData(): readonly string[] {
    return this.#queue.lines;
  }

  get counterTimerId(): unknown {
    return this.#queue.timer;
  }

  /** Reports an error that code has caught. Both arguments can describe it. */
  logError(options: LoggedError = {}, error?: unknown, settings: Partial<ErrorSettings> = {}): void {
    const { ignoreErrorMessage, message: said } = options;
    const { message, stack } = toError(error ?? "");
    const texts = [said, !ignoreErrorMessage && message].filter(Boolean);
    const own: ErrorRecord = Object(error);
    const { file, line, col } = own;
    const details = Object.fromEntries(DETAILS.map((name) => [name, options[name] ?? own[name]]));
    const record = { ...details, file, line, col, stack, message: texts.join("; ") || "Empty error" };
    this.#report("client", record, { ...this.#settings, ...settings });
  }

  /** Queues a line. Scripts call this with the arguments of an older counter, most of which are ignored. */
  send(...[, path = "", variables = "", , , , others = []]: SendArguments): void {
    const { reqid, slots } = this.#settings;
    const parts = [
      ...(others.length ? [others.join("/")] : []),
      `path=${path}`,
      ...(slots.length ? [`slots=${slots.join(";")}`] : []),
      ...(variables ? [`vars=${variables}`] : []),
    ];
    this.#queue.push(`/reqid=${reqid}/${parts.join("/")}/cts=${Date.now()}/*`);
  }

  /** Returns the patterns that match an error of other scripts: the built-in ones, and those in the settings. */
  _isExternalError(url = "", message = "", stack = "") {
    const { common, custom } = matchExternalErrors({ url, message, stack }, this.#settings.filters);
    return { common, custom, hasExternal: Boolean(common || custom) };
  }

  #handleError(event: ErrorEvent): void {
    const { message, filename, lineno, colno, error } = event;
    this.#prevent(event);
    this.#classify({ message, stack: error?.stack, file: filename, line: lineno, col: colno });
  }

  /** Only elements that load a resource, such as pictures and scripts, have an address. */
  #handleResource({ target }: Event): void {
    if (!(target instanceof Element)) return;
    const src = ["srcset", "src", "href"].map((name) => target.getAttribute(name)).find(Boolean);
    if (src) this.logError({ message: `${target.tagName || "UNKNOWN"} load error`, additional: { src } });
  }

  #handleRejection(event: PromiseRejectionEvent): void {
    const { reason } = event;
    if (!reason) return;
    this.#prevent(event);
    // Errors of other frames and of some libraries aren't instances of `Error`.
    const { message: said, stack, target } = Object(reason);
    const message = reason instanceof Error || (said && stack) ? said : nameOf(reason);
    const { src } = Object(target);
    this.#classify({ message: `Unhandled rejection: ${message}`, stack, ...(src && { additional: { src } }) });
  }

  #prevent(event: Event): void {
    if (this.#settings.preventError && event.cancelable) event.preventDefault();
  }

  #classify(error: ErrorRecord): void {
    const { onError, transform } = this.#settings;
    const { common, custom, hasExternal } = this._isExternalError(error.file, error.message, error.stack);
    const isOpaque = /^Script error\.?$/.test(error.message ?? "");
    const kind: ErrorKind = hasExternal ? "external" : isOpaque ? "script" : "uncaught";
    const classified = { ...error, type: kind, external: common, externalCustom: custom };
    onError?.(classified);
    const record = transform ? transform(classified) : classified;
    if (record) this.#report(kind, record, { ...this.#settings, ...record.settings });
  }

  /** With `throttleSend`, errors with the same message within that time are reported once. */
  #report(kind: ErrorKind, error: ErrorRecord, settings: ErrorSettings): void {
    const { message = "" } = error;
    const { pageMaxAge, initTimestamp, throttleSend } = settings;
    const isTooOld = pageMaxAge !== -1 && Date.now() - initTimestamp > pageMaxAge;
    const limit = settings.limits[kind] ?? ERROR_KINDS[kind].limit;
    const isOverLimit = () => limit !== -1 && this.#sent[kind] >= limit;
    if (isTooOld || staticSettingsStore.values.metricsEnabled === false) return;
    const send = () => {
      this.#awaited.delete(message);
      if (!isOverLimit()) this.#send(kind, error, settings);
    };
    if (!throttleSend) send();
    else if (!this.#awaited.has(message)) {
      this.#awaited.add(message);
      setTimeout(send, throttleSend);
    }
  }

  #send(kind: ErrorKind, error: ErrorRecord, settings: ErrorSettings): void {
    const alarms = settings.silent[kind] ?? ERROR_KINDS[kind].alarms;
    const variables = {
      "-stack": withoutQueries(error.stack),
      "-url": withoutQueries(error.file),
      "-line": error.line,
      "-col": error.col,
      "-block": error.block,
      "-method": error.method,
      "-msg": withoutQueries(error.message),
      "-env": settings.env,
      "-external": error.external,
      "-externalCustom": error.externalCustom,
      "-project": settings.project,
      "-service": error.service ?? settings.service,
      "-page": error.page ?? settings.page,
      "-platform": settings.platform,
      "-level": error.level,
      "-experiments": settings.experiments.join(";"),
      "-version": settings.version,
      "-region": settings.region,
      "-dc": settings.dc,
      "-host": settings.host,
      "-lumokouid": settings.lumokouid,
      "-loggedin": settings.loggedin ? "true" : undefined,
      "-coordinates_gp": error.coordinates_gp ?? settings.coordinates_gp,
      "-referrer": referrerOf(settings),
      "-source": error.source,
      "-sourceMethod": error.sourceMethod,
      "-type": kind === "client" ? error.type : undefined,
      "-additional": toJson({ ...settings.additional, ...error.additional }),
      "-adb": flagOf(page.Lm?.blocker ?? settings.blocker),
      "-cdn": page.LmStaticRegion,
      "-ua": navigator.userAgent,
      "-silent": alarms === -1 || this.#sent[kind] < alarms ? "no" : "yes",
      "-ts": Date.now(),
      "-init-ts": settings.initTimestamp,
    };
    this.#sent[kind]++;
    if (settings.debug) {
      const { level = "error" } = error;
      console[level === "fatal" ? "error" : level](`[error-counter] ${error.message}`, variables, error.stack);
    }
    this.send("", ERROR_KINDS[kind].path, formatCounterVariables(variables));
  }
}

type SendArguments = [
  _?: unknown,
  path?: string,
  variables?: string,
  __?: unknown,
  ___?: unknown,
  ____?: unknown,
  others?: readonly string[],
];

page.Lm = { ...page.Lm, ErrorLogger };

function referrerOf({ referrer }: ErrorSettings): string | undefined {
  if (referrer === true) return pageAddress();
  return withoutQueries((typeof referrer === "function" ? referrer() : referrer) || undefined);
}

function flagOf(value: unknown): string | undefined {
  return typeof value === "boolean" || typeof value === "number" ? `${Number(value)}` : undefined;
}

/** Doesn't include the properties of the object, which could contain the user's data. */
function nameOf(reason: unknown): string {
  if (reason instanceof Event) return `event.type: ${reason.type}`;
  return typeof reason === "object" ? Object.prototype.toString.call(reason) : String(reason);
}

/**
 * Removes everything after the start of a query until the end of the line. The address of the web page gives access to
 * the document, and browsers include it in some error messages. It can contain any character, so its end can't be
 * found.
 */
function withoutQueries(text = ""): string {
  // "?" and "#" are common in code. They only start a query after a path, and a parameter is recognised by its "=".
  return text.replace(/^([^/\n]*\/[^?#\n]*)[?#].*/gm, "$1").replace(/(?:[?#&][^\s=?#&]*|\b\w+)(?:=|%3D).*/gi, "");
}

function toJson(value: object): string {
  if (!Object.keys(value).length) return "";
  try {
    return JSON.stringify(value, (_, member) => (typeof member === "string" ? withoutQueries(member) : member));
  } catch {
    return "";
  }
}

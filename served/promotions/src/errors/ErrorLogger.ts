import { counterLine, type LineQueue } from "@zorvy/services-menu";
import { staticSettingsStore } from "@zorvy/session-editor";
import { Initable } from "@zorvy/signals";
import { toError } from "@zorvy/utils";
import { pageAddress } from "../services/pageAddress.ts";
import { type ErrorKind, type ErrorRecord, type ErrorSettings, KINDS, makeSettings } from "./ErrorSettings.ts";
import { matchOutsideScripts } from "./outsideScripts.ts";

/** Who sees the promotions, and where. */
export interface ErrorContext {
  readonly uid: string;
  readonly lang: string;
  readonly platform: string;
  /** The surface that shows them. */
  readonly service: string;
}

/** What code says of an error that it reports. */
export interface LoggedError extends Omit<ErrorRecord, "stack" | "url" | "line" | "column"> {
  /** Leaves out what the error itself says. */
  readonly ignoreErrorMessage?: boolean;
}

/** What scripts of the operator find in the page. */
const page = globalThis as {
  Lm?: { ErrorLogger?: typeof ErrorLogger; blocker?: boolean | number };
  LmStaticRegion?: string;
};

/** Reports to a counter what fails in a page with promotions. A page has one. */
export class ErrorLogger extends Initable {
  readonly #sent: Record<ErrorKind, number> = { client: 0, uncaught: 0, external: 0, script: 0 };
  readonly #awaited = new Set<string>();
  #settings: ErrorSettings;

  constructor(
    private readonly counter: LineQueue,
    { uid, lang, platform, service }: ErrorContext,
  ) {
    super();
    this.#settings = makeSettings({ platform, service, loggedin: uid !== "", additional: { uid, lang, service } });
  }

  override init(): void {
    super.init();
    page.Lm = { ...page.Lm, ErrorLogger };
    const ended = new AbortController();
    const { signal } = ended;
    this.onDestroy(() => ended.abort());
    const { uncaughtException, unhandledRejection, resourceFails } = this.#settings;
    if (!uncaughtException) return;
    window.addEventListener("error", (event) => this.#handleError(event), { signal });
    if (resourceFails)
      window.addEventListener("error", (event) => this.#handleResource(event), { signal, capture: true });
    if (unhandledRejection) {
      window.addEventListener("unhandledrejection", (event) => this.#handleRejection(event), { signal });
    }
  }

  /** Changes only what is given. */
  updateErrors(settings: Partial<ErrorSettings>): void {
    this.#settings = { ...this.#settings, ...settings };
  }

  updateAdditional(additional: object): void {
    this.updateErrors({ additional: { ...this.#settings.additional, ...additional } });
  }

  /** Reports an error that code has caught. Both may say what it is. */
  logError(options: LoggedError = {}, error?: unknown, settings: Partial<ErrorSettings> = {}): void {
    const { ignoreErrorMessage, additional, ...said } = options;
    const { message, stack } = toError(error ?? "");
    const texts = [said.message, !ignoreErrorMessage && message].filter(Boolean);
    const record = { ...said, stack, additional, message: texts.join("; ") || "Empty error" };
    this.#report("client", record, {}, { ...this.#settings, ...settings });
  }

  /** Reports a promotion that has failed to render. */
  logRenderError(value: unknown, details: object): void {
    const { platform } = this.#settings;
    const where = { type: "error-boundary", source: this.#settings.project, method: "componentDidCatch" };
    this.logError({ ...where, level: "error", additional: { ...details, platform } }, value);
  }

  #handleError(event: ErrorEvent): void {
    const { message, filename, lineno, colno, error } = event;
    if (this.#settings.preventError) event.preventDefault();
    this.#classify({ message, stack: error?.stack, url: filename, line: lineno, column: colno });
  }

  /** Only pictures, scripts and the like have an address. */
  #handleResource({ target }: Event): void {
    if (!(target instanceof Element)) return;
    const src = ["srcset", "src", "href"].map((name) => target.getAttribute(name)).find(Boolean);
    if (src) this.logError({ message: `${target.tagName} load error`, additional: { src } });
  }

  #handleRejection(event: PromiseRejectionEvent): void {
    const { reason } = event;
    if (!reason) return;
    if (this.#settings.preventError) event.preventDefault();
    const { message, stack } = reason instanceof Error ? reason : { message: nameOf(reason), stack: undefined };
    this.#classify({ message: `Unhandled rejection: ${message}`, stack });
  }

  #classify(error: ErrorRecord): void {
    const { onError, transform, filters } = this.#settings;
    const { message = "", url = "", stack = "" } = error;
    const { common, custom } = matchOutsideScripts({ url, message, stack }, filters);
    const kind = common || custom ? "external" : /^Script error\.?$/.test(message) ? "script" : "uncaught";
    onError?.(error);
    const record = transform ? transform(error) : error;
    if (!record) return;
    const settings = { ...this.#settings, ...record.settings };
    this.#report(kind, record, { "-external": common, "-externalCustom": custom }, settings);
  }

  /** With `throttleSend`, one line stands for all errors of a message that come in that time. */
  #report(kind: ErrorKind, error: ErrorRecord, matches: Record<string, string>, settings: ErrorSettings): void {
    const { message = "" } = error;
    const { pageMaxAge, initTimestamp, throttleSend } = settings;
    const isTooOld = pageMaxAge !== -1 && Date.now() - initTimestamp > pageMaxAge;
    const limit = settings.limits[kind] ?? KINDS[kind].limit;
    const isOverLimit = () => limit !== -1 && this.#sent[kind] >= limit;
    if (isTooOld || staticSettingsStore.values.metricsEnabled === false) return;
    const send = () => {
      this.#awaited.delete(message);
      if (!isOverLimit()) this.#send(kind, error, matches, settings);
    };
    if (!throttleSend) send();
    else if (!this.#awaited.has(message)) {
      this.#awaited.add(message);
      setTimeout(send, throttleSend);
    }
  }

  #send(kind: ErrorKind, error: ErrorRecord, matches: Record<string, string>, settings: ErrorSettings): void {
    const alarms = settings.silent[kind] ?? KINDS[kind].alarms;
    const isLogged = kind === "client";
    const line = counterLine(KINDS[kind].path, {
      "-stack": withoutQueries(error.stack),
      "-url": withoutQueries(error.url),
      "-line": error.line,
      "-col": error.column,
      "-block": error.block,
      "-method": error.method,
      "-msg": withoutQueries(error.message),
      "-env": settings.env,
      ...matches,
      "-project": settings.project,
      "-service": error.service ?? settings.service,
      "-page": error.page ?? (settings.page || location.pathname),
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
      "-type": isLogged ? error.type : undefined,
      "-additional": toJson({ ...settings.additional, ...error.additional }),
      "-adb": flagOf(page.Lm?.blocker ?? settings.blocker),
      "-cdn": page.LmStaticRegion,
      "-ua": navigator.userAgent,
      "-silent": alarms === -1 || this.#sent[kind] < alarms ? "no" : "yes",
      "-ts": Date.now(),
      "-init-ts": settings.initTimestamp,
    });
    this.#sent[kind]++;
    if (settings.debug) console.error("[error-counter]", error.message, error.stack);
    const slots = settings.slots.length ? `/slots=${settings.slots.join(";")}` : "";
    this.counter.push(`/reqid=${settings.reqid}${line.replace(/^\/path=[^/]*/, (path) => path + slots)}`);
  }
}

function referrerOf({ referrer }: ErrorSettings): string | undefined {
  if (referrer === true) return pageAddress();
  return withoutQueries((typeof referrer === "function" ? referrer() : referrer) || undefined);
}

function flagOf(value: unknown): string | undefined {
  return typeof value === "boolean" || typeof value === "number" ? `${Number(value)}` : undefined;
}

/** The members of an object could be the user's. */
function nameOf(reason: unknown): string {
  if (reason instanceof Event) return `event.type: ${reason.type}`;
  return typeof reason === "object" ? Object.prototype.toString.call(reason) : String(reason);
}

/**
 * The page's own address opens the document, and browsers name it, whole or in part, as the place of some errors. Any sign may
 * stand in it, so that nobody knows where it ends: from its query on, the rest of the line goes.
 */
function withoutQueries(text = ""): string {
  // In code, "?" and "#" have other meanings. They begin a query after a path, and a parameter is one by its "=".
  return text.replace(/^([^/\n]*\/[^?#\n]*)[?#].*/gm, "$1").replace(/(?:[?#&][^\s=?#&]*|\b\w+)(?:=|%3D).*/gi, "");
}

function toJson(value: object): string {
  try {
    return JSON.stringify(value, (_, member) => (typeof member === "string" ? withoutQueries(member) : member));
  } catch {
    return "";
  }
}

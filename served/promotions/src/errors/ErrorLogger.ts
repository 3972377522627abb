import { counterLine, type LineQueue } from "@zorvy/services-menu";
import { staticSettingsStore } from "@zorvy/session-editor";
import { Initable } from "@zorvy/signals";
import { toError } from "@zorvy/utils";
import { pageAddress } from "../services/pageAddress.ts";
import { matchOutsideScripts } from "./outsideScripts.ts";

/** The kinds of errors: where they are counted, how many a page reports, and how many of those are worth an alarm. */
const KINDS = {
  /** Reported by the code itself. */
  client: { path: "690.2354", limit: 1000, alarms: 100 },
  uncaught: { path: "690.2361", limit: 100, alarms: 10 },
  /** Of scripts that aren't ours. */
  external: { path: "690.2854", limit: 100, alarms: 10 },
  /** Browsers say nothing of those from other origins. */
  script: { path: "690.2609", limit: 100, alarms: 10 },
} as const;
type ErrorKind = keyof typeof KINDS;

const PROJECT = "flyerbox";
/** Errors of a page that was left open for longer say nothing of the present. */
const OLDEST_PAGE_MS = 864_000_000;

/** Who sees the promotions, and where. */
export interface ErrorContext {
  readonly uid: string;
  readonly lang: string;
  readonly platform: string;
  /** The surface that shows them. */
  readonly service: string;
}

interface ErrorRecord {
  readonly message: string;
  readonly stack?: string | undefined;
  readonly url?: string;
  readonly line?: number;
  readonly column?: number;
  readonly additional?: object;
}

/** Reports to a counter what fails in a page with promotions. A page has one. */
export class ErrorLogger extends Initable {
  readonly #startedAt = Date.now();
  readonly #requestId = crypto.randomUUID();
  readonly #sent: Record<ErrorKind, number> = { client: 0, uncaught: 0, external: 0, script: 0 };

  constructor(
    private readonly counter: LineQueue,
    private readonly context: ErrorContext,
  ) {
    super();
  }

  override init(): void {
    super.init();
    const ended = new AbortController();
    const { signal } = ended;
    this.onDestroy(() => ended.abort());
    window.addEventListener("error", (event) => this.#handleError(event), { signal });
    window.addEventListener("unhandledrejection", ({ reason }) => this.#handleRejection(reason), { signal });
  }

  /** Reports a promotion that has failed to render. */
  logRenderError(value: unknown, details: object): void {
    const { message, stack } = toError(value);
    const { uid, lang, platform } = this.context;
    this.#report("client", {
      message: message || "Empty error",
      stack,
      additional: { ...details, uid, lang, platform },
    });
  }

  #handleError({ message, filename, lineno, colno, error }: ErrorEvent): void {
    this.#classify({ message, stack: error?.stack, url: filename, line: lineno, column: colno });
  }

  #handleRejection(reason: unknown): void {
    if (!reason) return;
    const { message, stack } = reason instanceof Error ? reason : { message: nameOf(reason), stack: undefined };
    this.#classify({ message: `Unhandled rejection: ${message}`, stack });
  }

  #classify(error: ErrorRecord): void {
    const { message, url = "", stack = "" } = error;
    const { common, custom } = matchOutsideScripts({ url, message, stack });
    const kind = common || custom ? "external" : /^Script error\.?$/.test(message) ? "script" : "uncaught";
    this.#report(kind, error, { "-external": common, "-externalCustom": custom });
  }

  #report(kind: ErrorKind, error: ErrorRecord, matches: Record<string, string> = {}): void {
    const { path, limit, alarms } = KINDS[kind];
    const isTooOld = Date.now() - this.#startedAt > OLDEST_PAGE_MS;
    if (isTooOld || staticSettingsStore.values.metricsEnabled === false || this.#sent[kind] >= limit) return;
    const { uid, lang, platform, service } = this.context;
    const isRenderError = kind === "client";
    const line = counterLine(path, {
      "-stack": withoutQueries(error.stack),
      "-url": withoutQueries(error.url),
      "-line": error.line,
      "-col": error.column,
      "-method": isRenderError ? "componentDidCatch" : undefined,
      "-msg": withoutQueries(error.message),
      "-env": "production",
      ...matches,
      "-project": PROJECT,
      "-service": service,
      "-page": location.pathname,
      "-platform": platform,
      "-level": isRenderError ? "error" : undefined,
      "-version": "unknown",
      "-loggedin": uid ? "true" : undefined,
      "-referrer": pageAddress(),
      "-source": isRenderError ? PROJECT : undefined,
      "-type": isRenderError ? "error-boundary" : undefined,
      "-additional": toJson({ uid, lang, service, ...error.additional }),
      "-ua": navigator.userAgent,
      "-silent": this.#sent[kind]++ < alarms ? "no" : "yes",
      "-ts": Date.now(),
      "-init-ts": this.#startedAt,
    });
    this.counter.push(`/reqid=${this.#requestId}${line}`);
  }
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

import type { ErrorPatterns } from "./outsideScripts.ts";

/**
 * For each kind of error: the path of its counter, the maximum number of reports per web page, and how many of them
 * trigger an alarm.
 */
export const ERROR_KINDS = {
  /** Reported by `logError`. */
  client: { path: "690.2354", limit: 1000, alarms: 100 },
  uncaught: { path: "690.2361", limit: 100, alarms: 10 },
  /** Errors in scripts of extensions and other programs. */
  external: { path: "690.2854", limit: 100, alarms: 10 },
  /** Errors in scripts of other origins, for which browsers provide no details. */
  script: { path: "690.2609", limit: 100, alarms: 10 },
} as const;
export type ErrorKind = keyof typeof ERROR_KINDS;

export interface ErrorRecord {
  readonly message?: string;
  readonly stack?: string | undefined;
  readonly file?: string;
  readonly line?: number;
  readonly col?: number;
  readonly additional?: object | undefined;
  /** The source of the error, and its severity. */
  readonly service?: string;
  readonly source?: string;
  readonly sourceMethod?: string;
  readonly type?: string;
  readonly block?: string;
  readonly method?: string;
  readonly page?: string;
  readonly level?: "info" | "debug" | "warn" | "error" | "fatal";
  readonly coordinates_gp?: string;
  /** The patterns of other programs' scripts that the error matches. */
  readonly external?: string;
  readonly externalCustom?: string;
  /** Settings for this error only. */
  readonly settings?: Partial<ErrorSettings>;
}

/** The details that code can add to an error that it reports. */
export interface LoggedError extends Omit<ErrorRecord, "stack" | "file" | "line" | "col" | "settings"> {
  /** Omits the message of the error itself. */
  readonly ignoreErrorMessage?: boolean;
}

/** The data that all reports contain, and the errors that are reported. A limit or age of -1 means unlimited. */
export interface ErrorSettings {
  /** The address of the counter. If it is empty, no reports are sent. */
  readonly clicks: string;
  /** Whether reports are sent even if the web page is closed. */
  readonly beacon: boolean;
  readonly project: string;
  readonly service: string;
  readonly page: string;
  readonly env: string;
  readonly platform: string;
  readonly region: string;
  readonly dc: string;
  readonly host: string;
  readonly version: string;
  readonly lumokouid: string;
  readonly coordinates_gp: string;
  readonly experiments: readonly string[];
  readonly slots: readonly string[];
  readonly reqid: string;
  readonly additional: object;
  readonly loggedin: boolean;
  /** Whether to report the address of the web page, or another text in its place. */
  readonly referrer: boolean | string | (() => string);
  /** Whether an ad blocker is active. */
  readonly blocker: boolean | number | undefined;

  /** These three only have an effect when the logger starts. */
  readonly uncaughtException: boolean;
  readonly unhandledRejection: boolean;
  readonly resourceFails: boolean;
  /** `preventError` hides errors from the console, `debug` logs all reports there. */
  readonly preventError: boolean;
  readonly debug: boolean;
  readonly limits: { readonly [Kind in ErrorKind]?: number };
  readonly silent: { readonly [Kind in ErrorKind]?: number };
  /** Additional patterns for errors of other programs' scripts. */
  readonly filters: ErrorPatterns;
  readonly pageMaxAge: number;
  readonly initTimestamp: number;
  readonly throttleSend: number;
  readonly onError: ((error: ErrorRecord) => void) | undefined;
  /** Can change an uncaught error and its settings before it is reported. Returns `undefined` to drop it. */
  readonly transform: ((error: ErrorRecord) => ErrorRecord | undefined) | undefined;
}

export function defaultSettings(): ErrorSettings {
  return {
    clicks: "",
    beacon: true,
    project: "unknown",
    service: "",
    page: "",
    env: "",
    platform: "",
    region: "",
    dc: "",
    host: "",
    version: "",
    lumokouid: "",
    coordinates_gp: "",
    experiments: [],
    slots: [],
    reqid: "",
    additional: {},
    loggedin: false,
    referrer: true,
    blocker: undefined,
    uncaughtException: true,
    unhandledRejection: false,
    resourceFails: false,
    preventError: false,
    debug: false,
    limits: {},
    silent: {},
    filters: {},
    // Errors in a web page that has been open for longer are outdated.
    pageMaxAge: 864_000_000,
    initTimestamp: Date.now(),
    throttleSend: 0,
    onError: undefined,
    transform: undefined,
  };
}

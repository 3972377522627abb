import type { Patterns } from "./outsideScripts.ts";

/** The kinds of errors: where they are counted, how many a page reports, and how many of those are worth an alarm. */
export const KINDS = {
  /** Reported by the code itself. */
  client: { path: "690.2354", limit: 1000, alarms: 100 },
  uncaught: { path: "690.2361", limit: 100, alarms: 10 },
  /** Of scripts that aren't ours. */
  external: { path: "690.2854", limit: 100, alarms: 10 },
  /** Browsers say nothing of those from other origins. */
  script: { path: "690.2609", limit: 100, alarms: 10 },
} as const;
export type ErrorKind = keyof typeof KINDS;

export interface ErrorRecord {
  readonly message?: string;
  readonly stack?: string | undefined;
  readonly file?: string;
  readonly line?: number;
  readonly col?: number;
  readonly additional?: object | undefined;
  /** Where in the code it happened, and how bad it is. */
  readonly service?: string;
  readonly source?: string;
  readonly sourceMethod?: string;
  readonly type?: string;
  readonly block?: string;
  readonly method?: string;
  readonly page?: string;
  readonly level?: "info" | "debug" | "warn" | "error" | "fatal";
  readonly coordinates_gp?: string;
  /** By what it looks like one of another program's scripts. */
  readonly external?: string;
  readonly externalCustom?: string;
  /** Hold for this error alone. */
  readonly settings?: Partial<ErrorSettings>;
}

/** What code says of an error that it reports. */
export interface LoggedError extends Omit<ErrorRecord, "stack" | "file" | "line" | "col" | "settings"> {
  /** Leaves out what the error itself says. */
  readonly ignoreErrorMessage?: boolean;
}

/** What all reports of a page say, and which errors are reported. A limit or an age of -1 is none. */
export interface ErrorSettings {
  /** The address of the counter. Without it nothing is sent. */
  readonly clicks: string;
  /** Reports go out even when the page is closed. */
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
  /** The page's address, another text, or none. */
  readonly referrer: boolean | string | (() => string);
  /** An ad blocker is at work. */
  readonly blocker: boolean | number | undefined;

  /** These three count when the logger starts. */
  readonly uncaughtException: boolean;
  readonly unhandledRejection: boolean;
  readonly resourceFails: boolean;
  /** Keeps errors out of the console, and `debug` writes all reports there. */
  readonly preventError: boolean;
  readonly debug: boolean;
  readonly limits: { readonly [Kind in ErrorKind]?: number };
  readonly silent: { readonly [Kind in ErrorKind]?: number };
  /** What else betrays errors that aren't the page's. */
  readonly filters: Patterns;
  readonly pageMaxAge: number;
  readonly initTimestamp: number;
  readonly throttleSend: number;
  readonly onError: ((error: ErrorRecord) => void) | undefined;
  /** May change an uncaught error, and what is said of it, or drop it. */
  readonly transform: ((error: ErrorRecord) => ErrorRecord | undefined) | undefined;
}

/** What holds until somebody says otherwise. */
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
    // Errors of a page that was left open for longer say nothing of the present.
    pageMaxAge: 864_000_000,
    initTimestamp: Date.now(),
    throttleSend: 0,
    onError: undefined,
    transform: undefined,
  };
}

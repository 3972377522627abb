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
  readonly url?: string;
  readonly line?: number;
  readonly column?: number;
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
  /** Hold for this error alone. */
  readonly settings?: Partial<ErrorSettings>;
}

/** What all reports of a page say, and which errors are reported. A limit or an age of -1 is none. */
export interface ErrorSettings {
  readonly project: string;
  readonly service: string;
  /** The path of the page's own address unless it is given. */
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

/** Fills in what isn't given. */
export function makeSettings(given: Partial<ErrorSettings>): ErrorSettings {
  return {
    project: "flyerbox",
    service: "",
    page: "",
    env: "production",
    platform: "",
    region: "",
    dc: "",
    host: "",
    version: "unknown",
    lumokouid: "",
    coordinates_gp: "",
    experiments: [],
    slots: [],
    reqid: crypto.randomUUID(),
    additional: {},
    loggedin: false,
    referrer: true,
    blocker: undefined,
    uncaughtException: true,
    unhandledRejection: true,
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
    ...given,
  };
}

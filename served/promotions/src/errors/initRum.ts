import { ignoredErrorPatterns } from "./outsideScripts.ts";

/** The description of the web page for scripts that measure its performance. */
export interface RumConfig {
  readonly uid?: string;
  readonly platform: string;
  readonly service: string;
  readonly locale: string;
  readonly requestId: string;
  readonly version: string;
  readonly project: string;
  readonly lmenv: string;
}

/** The operator's own script. It replaces the `Rum` of the web page, which has no `initErrors`. */
interface RumScript {
  init(settings: object, vars: object): void;
  initErrors?(settings: object): void;
}

const PROJECT = "flyerbox";
const MAX_PAGE_AGE_MS = 259_200_000;

/** Configures the operator's performance script, if there is one, to report errors of promotions to `clicks`. */
export function initRum(config: RumConfig, clicks: string): void {
  const { Rum: rum } = (globalThis as { Lm?: { Rum?: RumScript } }).Lm ?? {};
  if (!rum?.initErrors) return;
  const { uid = "", platform, service, version, requestId: reqid } = config;
  const env = ["testing", "development"].includes(config.lmenv) ? "testing" : "production";
  const additional = { uid, lang: config.locale, consumer: config.project, service };
  const settings = {
    beacon: true,
    clicks,
    sendClientUa: true,
    sendAutoElementTiming: true,
    sendAutoResTiming: true,
    reqid,
  };
  rum.init(settings, {
    rum_id: `ru.${PROJECT}`,
    "-project": PROJECT,
    "-platform": platform,
    "-version": version,
    "-service": service,
    "-env": env,
    "-uid": uid,
    "-additional": JSON.stringify(additional),
  });
  rum.initErrors({
    project: PROJECT,
    preventError: false,
    unhandledRejection: true,
    uncaughtException: true,
    traceUnhandledRejection: true,
    reqid,
    platform,
    version,
    env,
    additional,
    loggedin: uid !== "",
    pageMaxAge: MAX_PAGE_AGE_MS,
    initTimestamp: Date.now(),
    filters: ignoredErrorPatterns,
  });
}

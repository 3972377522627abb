import { harmlessErrors } from "./outsideScripts.ts";

/** What a page says of itself to scripts that measure how it runs. */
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

/** A script of the operator's own, in place of the page's, which counts no errors. */
interface RumScript {
  init(settings: object, vars: object): void;
  initErrors?(settings: object): void;
}

const PROJECT = "flyerbox";
const OLDEST_PAGE_MS = 259_200_000;

/**
 * Tells the operator's script that measures pages, if there is one, of the promotions and where to count their errors.
 */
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
    pageMaxAge: OLDEST_PAGE_MS,
    initTimestamp: Date.now(),
    filters: harmlessErrors,
  });
}

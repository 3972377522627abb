import { execFile } from "node:child_process";
import { promisify } from "node:util";

/** Where requests go first, as a library for HTTP knows it. An empty address stands for none. */
export interface ProxySettings {
  httpProxy: string;
  httpsProxy: string;
  /** Names that are reached without, with commas between them. */
  noProxy: string;
}

const LIMIT_MS = 2000;
const SETTING = /^org\.gnome\.system\.proxy(?:\.(\w+))? ([\w-]+) (.*)$/gm;

/** Returns the proxy that the environment names, or else that of the desktop's settings, which the browser uses too. */
export async function findProxy(): Promise<ProxySettings> {
  const named = (name: string) => process.env[name] || process.env[name.toUpperCase()] || "";
  const any = named("all_proxy");
  const [httpProxy, httpsProxy] = [named("http_proxy") || any, named("https_proxy") || any];
  if (httpProxy || httpsProxy) return { httpProxy, httpsProxy, noProxy: named("no_proxy") };
  return readDesktopSettings(process.platform === "linux" ? await askDesktop() : "");
}

/** Reads what `gsettings` prints of its proxies. */
export function readDesktopSettings(text: string): ProxySettings {
  const settings = new Map<string, string>();
  for (const [, part, key, value] of text.matchAll(SETTING)) {
    settings.set(part ? `${part}.${key}` : key!, value!.replace(/^'(.*)'$/, "$1"));
  }
  const isManual = settings.get("mode") === "manual";
  const addressOf = (part: string) => {
    const [host, port] = [settings.get(`${part}.host`), Number(settings.get(`${part}.port`))];
    return isManual && host && port ? `http://${host}:${port}` : "";
  };
  const ignored = [...(settings.get("ignore-hosts") ?? "").matchAll(/'([^']*)'/g)].map(([, host]) => host);
  return { httpProxy: addressOf("http"), httpsProxy: addressOf("https"), noProxy: ignored.join(",") };
}

/** Desktops without such settings have no such program, or no such schema. */
async function askDesktop(): Promise<string> {
  const words = ["list-recursively", "org.gnome.system.proxy"];
  const asked = promisify(execFile)("gsettings", words, { timeout: LIMIT_MS });
  return asked.then(
    ({ stdout }) => stdout,
    () => "",
  );
}

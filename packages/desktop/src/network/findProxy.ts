import { execFile } from "node:child_process";
import { readFile } from "node:fs/promises";
import { homedir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";

/** The proxies for requests, in the format of the HTTP client. An empty string means no proxy. */
export interface ProxySettings {
  httpProxy: string;
  httpsProxy: string;
  /** Host names that are requested without a proxy, separated by commas. */
  noProxy: string;
}

const LIMIT_MS = 2000;
const GNOME_SETTING = /^org\.gnome\.system\.proxy(?:\.(\w+))? ([\w-]+) (.*)$/gm;

/** Returns the proxy of the environment variables, or that of the desktop's settings, which the browser uses, too. */
export async function findProxy(): Promise<ProxySettings> {
  const { httpProxy, httpsProxy, noProxy } = await readSettings();
  return { httpProxy: completeProxyAddress(httpProxy), httpsProxy: completeProxyAddress(httpsProxy), noProxy };
}

/** Returns a complete address, or an empty string for an unsupported kind of proxy, so that requests don't use it. */
export function completeProxyAddress(address: string): string {
  const complete = address.includes("://") ? address.replace(/^socks5h:/, "socks5:") : `http://${address}`;
  return URL.canParse(complete) && /^(?:https?|socks5?):/.test(complete) ? complete : "";
}

async function readSettings(): Promise<ProxySettings> {
  const named = (name: string) => process.env[name] || process.env[name.toUpperCase()] || "";
  const any = named("all_proxy");
  const [httpProxy, httpsProxy] = [named("http_proxy") || any, named("https_proxy") || any];
  if (httpProxy || httpsProxy) return { httpProxy, httpsProxy, noProxy: named("no_proxy") };
  if (/KDE/i.test(process.env.XDG_CURRENT_DESKTOP ?? "")) return readKdeSettings(await readKdeFile());
  return readGnomeSettings(process.platform === "linux" ? await askGnome() : "");
}

/** Parses the proxy settings printed by `gsettings`. */
export function readGnomeSettings(text: string): ProxySettings {
  const settings = new Map<string, string>();
  for (const [, part, key, value] of text.matchAll(GNOME_SETTING)) {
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

/** Parses the proxy settings in KDE's settings file. Some versions write a space before the port. */
export function readKdeSettings(text: string): ProxySettings {
  const [, group = ""] = text.split(/^\[Proxy Settings\]$/m);
  const lines = group.split(/^\[/m)[0]!.split("\n");
  const settingOf = (key: string) => lines.find((line) => line.startsWith(`${key}=`))?.slice(key.length + 1) ?? "";
  const isManual = settingOf("ProxyType") === "1";
  const addressOf = (key: string) => (isManual ? settingOf(key).replace(/\/? (?=\d+$)/, ":") : "");
  return { httpProxy: addressOf("httpProxy"), httpsProxy: addressOf("httpsProxy"), noProxy: settingOf("NoProxyFor") };
}

/** Desktops without such settings don't have this program or this schema. */
function askGnome(): Promise<string> {
  const words = ["list-recursively", "org.gnome.system.proxy"];
  const asked = promisify(execFile)("gsettings", words, { timeout: LIMIT_MS });
  return asked.then(
    ({ stdout }) => stdout,
    () => "",
  );
}

function readKdeFile(): Promise<string> {
  const folder = process.env.XDG_CONFIG_HOME || join(homedir(), ".config");
  return readFile(join(folder, "kioslaverc"), "utf8").catch(() => "");
}

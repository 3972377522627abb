import { execFile } from "node:child_process";
import { readFile } from "node:fs/promises";
import { homedir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";

/** Where requests go first, as a library for HTTP knows it. An empty address stands for none. */
export interface ProxySettings {
  httpProxy: string;
  httpsProxy: string;
  /** Names that are reached without, with commas between them. */
  noProxy: string;
}

const LIMIT_MS = 2000;
const GNOME_SETTING = /^org\.gnome\.system\.proxy(?:\.(\w+))? ([\w-]+) (.*)$/gm;

/** Returns the proxy that the environment names, or else that of the desktop's settings, which the browser uses too. */
export async function findProxy(): Promise<ProxySettings> {
  const { httpProxy, httpsProxy, noProxy } = await readSettings();
  return { httpProxy: completeAddress(httpProxy), httpsProxy: completeAddress(httpsProxy), noProxy };
}

/** Returns an empty text for a proxy of a kind that can't be used. Requests go without it then. */
export function completeAddress(address: string): string {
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

/** Reads what `gsettings` prints of its proxies. */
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

/** Reads KDE's file of settings. In some versions a space stands before the port. */
export function readKdeSettings(text: string): ProxySettings {
  const [, group = ""] = text.split(/^\[Proxy Settings\]$/m);
  const lines = group.split(/^\[/m)[0]!.split("\n");
  const settingOf = (key: string) => lines.find((line) => line.startsWith(`${key}=`))?.slice(key.length + 1) ?? "";
  const isManual = settingOf("ProxyType") === "1";
  const addressOf = (key: string) => (isManual ? settingOf(key).replace(/\/? (?=\d+$)/, ":") : "");
  return { httpProxy: addressOf("httpProxy"), httpsProxy: addressOf("httpsProxy"), noProxy: settingOf("NoProxyFor") };
}

/** Desktops without such settings have no such program, or no such schema. */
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

import { once } from "node:events";
import { readFileSync, writeFileSync } from "node:fs";
import { createServer, type Server } from "node:http";
import { createServer as createSecureServer } from "node:https";
import { type AddressInfo, connect } from "node:net";
import { join } from "node:path";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { generate } from "selfsigned";
import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import { completeProxyAddress, readGnomeSettings, readKdeSettings } from "./findProxy.ts";
import { NetworkSystem } from "./NetworkSystem.ts";
import { systemFetch } from "./systemFetch.ts";

const certificate = readFileSync(process.env.NODE_EXTRA_CA_CERTS!, "utf8");
const answer = (_: unknown, response: { end(text: string): void }) => response.end("answer");
const secure = createSecureServer({ key: certificate, cert: certificate }, answer);
let foreign: Server;
/** The addresses that the proxy received. */
const asked: string[] = [];
const proxy = createServer((request, response) => {
  asked.push(request.url!);
  response.end("answer");
});
proxy.on("connect", ({ url }, socket) => {
  asked.push(url!);
  const server = connect(Number(url!.split(":")[1]), "127.0.0.1", () => {
    socket.write("HTTP/1.1 200 OK\r\n\r\n");
    server.pipe(socket).pipe(server);
  });
  for (const end of [server, socket]) end.on("error", () => {});
});
const portOf = (server: { address(): unknown }) => (server.address() as AddressInfo).port;

beforeAll(async () => {
  const { private: key, cert } = await generate([{ name: "commonName", value: "firm" }], {
    keyType: "ec",
    extensions: [{ name: "subjectAltName", altNames: [{ type: 2, value: "localhost" }] }],
  });
  const file = join(temporaryFolder(), "certificates.pem");
  writeFileSync(file, cert);
  process.env.SSL_CERT_FILE = file;
  foreign = createSecureServer({ key, cert }, answer) as unknown as Server;
  for (const server of [secure, foreign, proxy]) await once(server.listen(0, "127.0.0.1"), "listening");
});
afterEach(() => {
  vi.unstubAllEnvs();
  asked.length = 0;
});
afterAll(() => {
  for (const server of [secure, foreign, proxy]) server.close().closeAllConnections();
});

const ask = async (address: string) => (await NetworkSystem.fetch(address)).text();

test("requests use the proxy of the environment, except for the names that it excludes", async () => {
  vi.stubEnv("https_proxy", `http://127.0.0.1:${portOf(proxy)}`);
  vi.stubEnv("http_proxy", `http://127.0.0.1:${portOf(proxy)}`);
  const address = `https://localhost:${portOf(secure)}`;
  expect([await ask(address), await ask("http://pictures.invalid/a")]).toEqual(["answer", "answer"]);
  expect(asked).toEqual([`localhost:${portOf(secure)}`, "http://pictures.invalid/a"]);
  vi.stubEnv("no_proxy", "localhost");
  expect([await ask(address), asked.length]).toEqual(["answer", 2]);
});

test("requests that start while the proxy changes succeed", async () => {
  vi.stubEnv("http_proxy", `http://127.0.0.1:${portOf(proxy)}`);
  const answers = ["one.firm", "other.firm"].map(async (exception) => {
    vi.stubEnv("no_proxy", exception);
    return (await systemFetch("http://pictures.invalid/a")).text();
  });
  expect(await Promise.all(answers)).toEqual(["answer", "answer"]);
});

test("a server is trusted if the system's certificates confirm it", async () => {
  expect(await ask(`https://localhost:${portOf(foreign)}`)).toBe("answer");
});

test.each([
  ["proxy.firm:3128", "http://proxy.firm:3128"],
  ["https://me:secret@proxy.firm", "https://me:secret@proxy.firm"],
  ["socks5h://proxy.firm:1080", "socks5://proxy.firm:1080"],
  ["ftp://proxy.firm", ""],
  ["", ""],
])("a proxy given as %j is reached at %j", (address, complete) => {
  expect(completeProxyAddress(address)).toBe(complete);
});

test.each([
  ["manual", "1", "http://proxy.firm:3128"],
  ["none", "0", ""],
])("the desktop's proxy is used if its mode is %s", (mode, type, httpsProxy) => {
  const gnome = `org.gnome.system.proxy ignore-hosts ['localhost', '*.firm']
org.gnome.system.proxy mode '${mode}'
org.gnome.system.proxy.http host ''
org.gnome.system.proxy.http port 8080
org.gnome.system.proxy.https host 'proxy.firm'
org.gnome.system.proxy.https port 3128
`;
  const kde = `[Other]\nhttpProxy=http://other\n[Proxy Settings]\nNoProxyFor=localhost,*.firm\nProxyType=${type}\nhttpProxy=\n`;
  const settings = { httpProxy: "", httpsProxy, noProxy: "localhost,*.firm" };
  expect(readGnomeSettings(gnome)).toEqual(settings);
  for (const address of ["http://proxy.firm 3128", "http://proxy.firm:3128"]) {
    expect(readKdeSettings(`${kde}httpsProxy=${address}\n`)).toEqual(settings);
  }
});

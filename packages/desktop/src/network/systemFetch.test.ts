import { once } from "node:events";
import { readFileSync, writeFileSync } from "node:fs";
import { createServer, type Server } from "node:http";
import { createServer as createSecureServer } from "node:https";
import { type AddressInfo, connect } from "node:net";
import { join } from "node:path";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { generate } from "selfsigned";
import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import { readDesktopSettings } from "./findProxy.ts";
import { NetworkSystem } from "./NetworkSystem.ts";

const certificate = readFileSync(process.env.NODE_EXTRA_CA_CERTS!, "utf8");
const answer = (_: unknown, response: { end(text: string): void }) => response.end("answer");
const plain = createServer(answer);
const secure = createSecureServer({ key: certificate, cert: certificate }, answer);
let foreign: Server;
/** Knows one server by another name, and notes who asks for it. */
const asked: string[] = [];
const proxy = createServer((request, response) => {
  asked.push(request.url!);
  response.end("answer");
});
proxy.on("connect", ({ url }, socket) => {
  asked.push(url!);
  const port = Number(url!.split(":")[1]);
  const server = connect(port === 80 ? portOf(plain) : port, "127.0.0.1", () => {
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
  for (const server of [plain, secure, foreign, proxy]) await once(server.listen(0, "127.0.0.1"), "listening");
});
afterEach(() => {
  vi.unstubAllEnvs();
  asked.length = 0;
});
afterAll(() => {
  for (const server of [plain, secure, foreign, proxy]) server.close().closeAllConnections();
});

const ask = async (address: string) => (await NetworkSystem.fetch(address)).text();

test("requests go over the proxy of the environment, but for the names that it excepts", async () => {
  vi.stubEnv("https_proxy", `http://127.0.0.1:${portOf(proxy)}`);
  vi.stubEnv("http_proxy", `http://127.0.0.1:${portOf(proxy)}`);
  const address = `https://localhost:${portOf(secure)}`;
  expect([await ask(address), await ask("http://pictures.invalid/a")]).toEqual(["answer", "answer"]);
  expect(asked).toEqual([`localhost:${portOf(secure)}`, expect.stringContaining("pictures.invalid")]);
  vi.stubEnv("no_proxy", "localhost");
  expect([await ask(address), asked.length]).toEqual(["answer", 2]);
});

test("a server is trusted that the system's certificates vouch for", async () => {
  expect(await ask(`https://localhost:${portOf(foreign)}`)).toBe("answer");
});

test.each([
  ["manual", { httpProxy: "", httpsProxy: "http://proxy.firm:3128", noProxy: "localhost,*.firm" }],
  ["none", { httpProxy: "", httpsProxy: "", noProxy: "localhost,*.firm" }],
])("the desktop's proxy is used when its mode is %s", (mode, settings) => {
  const text = `org.gnome.system.proxy ignore-hosts ['localhost', '*.firm']
org.gnome.system.proxy mode '${mode}'
org.gnome.system.proxy.http host ''
org.gnome.system.proxy.http port 8080
org.gnome.system.proxy.https host 'proxy.firm'
org.gnome.system.proxy.https port 3128
`;
  expect(readDesktopSettings(text)).toEqual(settings);
});

import dns from "node:dns";
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { Readable } from "node:stream";
import { afterAll, expect, onTestFinished, test, vi } from "vitest";
import { fetchImage } from "./fetchImage.ts";

const png = Buffer.from("89504e470d0a1a0a0000", "hex");

/** Requests to a proxy contain complete addresses. */
const server = createServer((request, response) => {
  const url = request.url!.replace(/^http:\/\/[^/]*/, "");
  if (url === "/picture") response.writeHead(200, { "Content-Type": "text/plain" }).end(png);
  else if (url === "/page") response.writeHead(200, { "Content-Type": "image/png" }).end("<html><svg ></svg></html>");
  else if (url === "/moved") response.writeHead(302, { Location: "/picture" }).end();
  else if (url === "/local") response.writeHead(302, { Location: "file:///etc/hostname" }).end();
  else if (url === "/nearby") response.writeHead(302, { Location: `${origin}/picture` }).end();
  else if (url === "/endless") Readable.from(endless()).pipe(response);
  else response.writeHead(404).end(png);
});
await once(server.listen(0, "127.0.0.1"), "listening");
const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
afterAll(() => void server.close().closeAllConnections());

function* endless() {
  for (;;) yield Buffer.concat([png], 1024 * 1024);
}

test.each([
  ["/picture", { payload: png }],
  ["/moved", { payload: png }],
  ['data:,<?xml version="1.0"?> <!-- drawn --><svg xmlns=""/>', { ok: true }],
  ["/page", { error: "Not an image" }],
  ["/missing", { error: "The server answered 404" }],
  ["/endless", { error: "The image is too large" }],
  ["/local", { ok: false }],
  ["file:///etc/hostname", { error: "Unsupported image address" }],
])("only pictures are loaded: %s", async (address, expected) => {
  expect(await fetchImage(address.startsWith("/") ? origin + address : address)).toMatchObject(expected);
});

test("a pasted picture is never loaded from this machine or the local network, even after a redirect", async () => {
  onTestFinished(() => void vi.unstubAllEnvs());
  const { port } = new URL(origin);
  const fetchFar = (address: string) => fetchImage(address, { isPublicOnly: true });
  const lookup = vi.spyOn(dns, "lookup");
  lookup.mockImplementation(((_: string, __: object, callback: (...found: unknown[]) => void) =>
    callback(null, [{ address: "127.0.0.1", family: 4 }])) as never);
  const named = `http://pictures.invalid:${port}/picture`;
  expect(await fetchImage(named)).toMatchObject({ payload: png });
  for (const address of [
    named,
    ...["127.1", "localhost", "[::ffff:127.0.0.1]"].map((host) => `http://${host}:${port}/picture`),
  ]) {
    expect(await fetchFar(address), address).toMatchObject({ ok: false });
  }
  lookup.mockRestore();

  vi.stubEnv("http_proxy", origin);
  vi.stubEnv("no_proxy", "");
  const answers = await Promise.all(["picture", "nearby"].map((name) => fetchFar(`http://pictures.invalid/${name}`)));
  expect(answers).toMatchObject([{ payload: png }, { ok: false }]);
  expect(await fetchImage("http://pictures.invalid/nearby")).toMatchObject({ payload: png });
});

import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { Readable } from "node:stream";
import { afterAll, expect, test } from "vitest";
import { fetchImage } from "./fetchImage.ts";

const png = Buffer.from("89504e470d0a1a0a0000", "hex");

const server = createServer(({ url }, response) => {
  if (url === "/picture") response.writeHead(200, { "Content-Type": "text/plain" }).end(png);
  else if (url === "/page") response.writeHead(200, { "Content-Type": "image/png" }).end("<html><svg ></svg></html>");
  else if (url === "/moved") response.writeHead(302, { Location: "/picture" }).end();
  else if (url === "/local") response.writeHead(302, { Location: "file:///etc/hostname" }).end();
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
])("only pictures are fetched: %s", async (address, expected) => {
  expect(await fetchImage(address.startsWith("/") ? origin + address : address)).toMatchObject(expected);
});

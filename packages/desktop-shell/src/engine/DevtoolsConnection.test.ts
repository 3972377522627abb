/*
 * Plays the browser over two in-memory streams, reading the requests and writing the answers by
 * hand.
 */
import { PassThrough } from "node:stream";
import { expect, test } from "vitest";
import { DevtoolsConnection } from "./DevtoolsConnection.ts";

test("a request to a page that has just closed fails without affecting others", async () => {
  const [answers, questions] = [new PassThrough(), new PassThrough()];
  const connection = new DevtoolsConnection(answers, questions);
  const page = connection.openSession("page");
  const asked = [connection.browser.ask("Browser.getVersion"), page.ask("Page.enable")];
  const say = (message: object) => answers.write(`${JSON.stringify(message)}\0`);

  // Each message ends with a null character. The limit of 2 drops the empty string after the last
  // one, which `JSON.parse` would reject.
  const [toBrowser, toPage] = `${questions.read()}`.split("\0", 2).map((text) => JSON.parse(text));
  // The browser's response doesn't contain the session of the page.
  say({ id: toPage.id, error: { message: "Session with given id not found." } });
  say({ id: toBrowser.id, result: { product: "browser" } });
  await expect(asked[0]).resolves.toEqual({ product: "browser" });
  connection.closeSession("page");
  // The expected message tells of the closed page, not the error text answered above.
  await expect(asked[1]).rejects.toThrow("The page has gone");
});

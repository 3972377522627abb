/*
 * Sends and loads bundles through a requester that is connected to a test server, and checks which
 * endpoints were asked. The server records the endpoint names in `asked`, which reveals the choice
 * between plain, compressed and combined requests as well as the number of pages. Some tests
 * replace a handler to return a malformed answer or an error. Each test calls `connect` for its
 * own server, document and scheduler.
 */
import { logger } from "@zorvy/signals";
import { expect, it, vi } from "vitest";
import { defaultSendPace, SendScheduler } from "../pacing/SendScheduler.ts";
import { TestErrorResponse } from "../testing/TestErrorResponse.ts";
import { TestSessionServer } from "../testing/TestSessionServer.ts";
import { SessionRequester } from "./SessionRequester.ts";

const DOCUMENT = "budget.xlsx";

function connect() {
  const server = new TestSessionServer();
  const document = server.addDocument(DOCUMENT);
  const { token } = server.join(DOCUMENT, { id: 1, name: "Anna", canEdit: true });
  const client = server.clientOf(token);
  const scheduler = new SendScheduler(
    () => defaultSendPace,
    () => 1,
  );
  // The id is read once, so the requester keeps treating this session as the current one even if
  // the document starts another.
  const { sessionId } = document.session;
  const requester = new SessionRequester(
    client,
    () => DOCUMENT,
    scheduler,
    () => sessionId,
  );
  return { server, document, scheduler, requester };
}

it("large bundles are sent compressed, and received completely", async () => {
  const { server, document, requester } = connect();
  // The text has 2.4 million characters, most of them two bytes long in UTF-8. The short last
  // element would be missing if the end were cut off.
  const bundle = [{ text: "Смета ".repeat(400_000) }, { text: "end" }];
  const rangeBundles = { "Лист1!A1:B2": [{ value: 1 }] };
  const stored = vi.spyOn(document, "store");
  const receipt = await requester.send({ bundle, rangeBundles, transmissionId: "a", bundleId: 1 });
  await requester.send({ bundle: ["small"], transmissionId: "b" });
  // The bundle itself is small here. The large `rangeBundles` alone must lead to compression.
  await requester.send({ bundle: ["small"], rangeBundles: { "Лист1!A1": bundle }, transmissionId: "c" });
  expect(receipt).toEqual({ bundleId: 1, sessionId: document.session.sessionId });
  expect(stored.mock.calls[0]![0]).toMatchObject({ rangeBundles });
  expect(await requester.bundles(receipt.sessionId!, 1, 100)).toMatchObject([
    { bundle },
    { bundle: ["small"] },
    { bundle: ["small"] },
  ]);
  // The first transmission has a `bundleId` and goes to the plain update, the others go to the
  // "NonConflict" endpoints. The slice leaves out the later request that loads the bundles.
  expect(server.asked.slice(0, 3)).toEqual(["updateCompressed", "updateNonConflict", "updateNonConflictCompressed"]);
});

it("a message is sent together with a bundle, unless it is too large", async () => {
  const { server, requester } = connect();
  await requester.send({ bundle: [], transmissionId: "a" }, { text: "short" });
  // With 20,000 characters the message is left out, and the bundle is sent alone.
  await requester.send({ bundle: [], transmissionId: "b" }, { text: "long".repeat(5000) });
  expect(server.asked).toEqual(["exchangeNonConflict", "updateNonConflict"]);
});

it("long lists are requested page by page", async () => {
  const { server, document, requester } = connect();
  for (let index = 1; index <= 600; index++) document.store({ bundle: [index], transmissionId: `${index}` }, 1, false);
  const { sessionId } = document.session;
  // The ids descend from 600 to 1, so the result must keep the requested order across pages rather
  // than the stored one.
  const ids = Array.from({ length: 600 }, (_, index) => 600 - index);
  expect((await requester.bundlesByIds(sessionId, ids)).map(({ bundle }) => bundle[0])).toEqual(ids);
  // Together with the first session this makes five, which at two per page takes three requests.
  for (let index = 0; index < 4; index++) document.startSession();
  const sessions = await requester.getSessions({
    startingSessionId: sessionId,
    includeStartingSession: true,
    count: 2,
  });
  expect(sessions.map((session) => session.sessionId)).toEqual(document.sessions.map((session) => session.sessionId));
  expect(server.asked).toEqual([...Array(3).fill("getBundlesByIds"), ...Array(3).fill("getSessions")]);
});

it("bundles are requested with a session id only if it isn't the current session", async () => {
  const { server, document, requester } = connect();
  const asked: unknown[] = [];
  server.handlers.getBundlesByIds = ({ body }) => {
    asked.push(body);
    return { bundles: [] };
  };
  // The first id equals the one that the requester was created with, so the request omits it.
  for (const sessionId of [document.session.sessionId, "earlier"]) await requester.bundlesByIds(sessionId, [1]);
  expect(asked).toEqual([{ bundleIds: [1] }, { bundleIds: [1], sessionId: "earlier" }]);
});

it("a bundle with an invalid number is rejected", async () => {
  const { server, requester } = connect();
  // The answer is well-formed apart from the id 0, so it is the number that causes the rejection.
  server.handlers.getBundles = () => ({ bundles: [{ id: 0, bundle: [] }] });
  await expect(requester.bundles("s", 1, 1)).rejects.toThrow("Invalid bundle id in bundles response");
});

it("the scheduler is notified when the server refuses a bundle for its rate, and other failures are passed on", async () => {
  vi.spyOn(logger, "warn").mockReturnValue();
  const { server, scheduler, requester } = connect();
  const limited = vi.spyOn(scheduler, "reportRateLimited");
  // A successful response without a body must not pass for a receipt.
  server.handlers.updateNonConflict = () => new Response();
  await expect(requester.send({ bundle: [], transmissionId: "a" })).rejects.toThrow("empty");
  server.handlers.updateNonConflict = server.handlers.getBundles = () => {
    throw new TestErrorResponse(429);
  };
  await expect(requester.send({ bundle: [], transmissionId: "a" })).rejects.toMatchObject({ status: 429 });
  // Passing a message, even an empty one, selects the exchange endpoint, so the 429 handler of the
  // update isn't reached.
  server.handlers.exchangeNonConflict = () => ({ update: "LATER" });
  await expect(requester.send({ bundle: [], transmissionId: "a" }, {})).rejects.toThrow("Unknown exchange error LATER");
  await expect(requester.bundles("s", 1, 1)).rejects.toMatchObject({ status: 429 });
  // Of the four failures one counts: the 429 for a sent bundle. The 429 for loading bundles must
  // not slow down sending.
  expect(limited).toHaveBeenCalledExactlyOnceWith("update");
  scheduler.destroy();
});

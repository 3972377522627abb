/*
 * Checks that getUpdates fills in the cells of a compressed update with a second request, using a
 * mocked session that records what this request asks for.
 */
import { service } from "@zorvy/signals";
import { expect, it } from "vitest";
import { editingSession } from "../session/EditingSession.ts";
import { SessionFormulaServer } from "./SessionFormulaServer.ts";

it("updates of imported ranges are loaded, and the cells of compressed ones are requested separately", async () => {
  const update = { url: "https://files/1", range: "A1:B2", cells: [{ row: 0, col: 0, value: "1", cellType: "n" }] };
  const address = { connectionIndex: 3, range: "C1", bundleId: 7 };
  const asked: unknown[] = [];
  const session = {
    // The second bundle has no cells of its own, and its range C1 replaces the A1:B2 that it
    // copies from the first.
    getRangeBundles: async () => ({ bundles: [update, { ...update, ...address, cells: [], compressed: true }] }),
    getCompressedRangeBundle: async (_path: string, body: unknown) => {
      asked.push(body);
      return { cells: update.cells };
    },
  };
  service.mock(editingSession, { client: { session }, requestPath: "book" } as never);
  const updates = await new SessionFormulaServer().getUpdates([]);
  // One recorded body means that the plain update caused no further request.
  expect([updates.map(({ cells }) => cells), asked]).toEqual([[update.cells, update.cells], [address]]);
  service.destroy();
});

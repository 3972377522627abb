/*
 * Follows offline counts through a refused, an unanswered and finally a confirmed delivery, using
 * a local counter server and a temporary settings folder.
 */
import { system } from "@zorvy/desktop-shell";
import { TestCounter, temporaryFolder } from "@zorvy/desktop-shell/testing";
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { SettingsManager } from "../SettingsManager/SettingsManager.ts";
import { OfflineOpenCounter } from "./OfflineOpenCounter.ts";

afterEach(() => vi.restoreAllMocks());

test("openings without a network arrive as one batch, which keeps its id until the counter has received it", async () => {
  const server = await TestCounter.start();
  onTestFinished(() => server.close());
  const isOnline = vi.spyOn(system, "isOnline").mockReturnValue(false);
  const folder = temporaryFolder();
  // Each launch reads the same folder, so a second one acts as a restart that finds the stored
  // counts.
  const launch = () => new OfflineOpenCounter(server.address, new SettingsManager(folder));

  const first = launch();
  for (const type of ["PGR", "PGR", "SE", "PGR"] as const) await first.recordOpen(type);
  await first.flush();
  expect(server.hits).toEqual([]);

  isOnline.mockReturnValue(true);
  // Opened online, so it isn't counted: PGR stays at 3.
  await first.recordOpen("PGR");
  server.status = 500;
  await first.flush();
  // A counter that never responds doesn't keep the application from quitting.
  server.status = undefined;
  void first.flush();
  // The first hit was answered with 500, the second is still waiting when stop() aborts it.
  await expect.poll(() => server.hits.length).toBe(2);
  await first.stop();

  server.status = 204;
  const second = launch();
  await second.flush();
  // Has nothing left to send, so the number of hits must not grow.
  await second.flush();
  const batches = server.hits.map(({ params }) => {
    const [type, { Offline }] = Object.entries<any>(params.Desktop)[0]!;
    return { type, ...Offline.Document_open_count };
  });
  const sheets = { ...batches[0], type: "SE", count: 1 };
  // The refused, the aborted and the confirmed attempt carry the same SE batch and id. PGR follows
  // only after SE was confirmed.
  expect(batches).toEqual([sheets, sheets, sheets, { ...sheets, type: "PGR", count: 3, batchId: expect.any(String) }]);
  expect(batches[3].batchId).not.toBe(sheets.batchId);
  expect(server.hits[0]).toMatchObject({
    page: "/desktop/offline-usage",
    isPageView: true,
    user: sheets.installationId,
  });
});

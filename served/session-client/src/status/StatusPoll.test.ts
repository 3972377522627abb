/*
 * Drives the poll against a fake page and a fake clock, so that hours of retries and minute checks
 * pass at once. Each test gets a new page and an initialized poll, and triggers work by starting
 * the poll or moving the page to another phase. The assertions count calls on the page's mocks.
 * After each test the poll is destroyed, and no timer may remain.
 */
import { logger, observable, runInAction } from "@zorvy/signals";
import { withResolvers } from "@zorvy/utils";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { AbortError, TransientNetworkError } from "../errors/NetworkError.ts";
import type { LifecyclePhase } from "../pacing/PageState.ts";
import { StatusPoll, type StatusPollPageApi } from "./StatusPoll.ts";

const MINUTE = 60_000;
const status = { info: { timeline: 4 }, users: [{ id: 1 }] };

/**
 * The two observable fields are the ones that the poll's reaction tracks. `isPushConnected` can be
 * a plain field because the poll reads it at the time of each check.
 */
class Page implements StatusPollPageApi {
  @observable.ref accessor lifecyclePhase: LifecyclePhase = "sync";
  @observable.ref accessor canApplyBundles = false;
  isPushConnected = false;
  readonly pollStatusSync = vi.fn<StatusPollPageApi["pollStatusSync"]>(async () => status);
  readonly pollPermissionsSync = vi.fn(async (): Promise<unknown> => ({ edit: true }));
  readonly actualizeBundles = vi.fn(async () => {});
  readonly setTimeline = vi.fn();
  readonly setPermissions = vi.fn();
  readonly receiveInfo = vi.fn();
  readonly receiveUsers = vi.fn();

  moveTo(lifecyclePhase: LifecyclePhase): void {
    // One action changes both fields, so the reaction never sees the new phase with the old
    // `canApplyBundles`.
    runInAction(() => Object.assign(this, { lifecyclePhase, canApplyBundles: true }));
  }
}

let page: Page;
let poll: StatusPoll;
const wait = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(logger, "warn").mockReturnValue();
  page = new Page();
  poll = new StatusPoll(page);
  poll.runInit();
});
afterEach(() => {
  poll.destroy();
  // This must come before the real timers return, since it counts the timers of the fake clock.
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it("the status is passed on, and taken from the prefetched response if there is one", async () => {
  poll.start();
  await wait(0);
  expect(page.setTimeline).toHaveBeenCalledWith(4);
  expect(page.receiveInfo).toHaveBeenCalledWith(status.info);
  expect(page.receiveUsers).toHaveBeenCalledWith(status.users);
  poll.destroy();
  // This poll isn't initialized: `start` requests the status without the reaction that `init` sets
  // up.
  poll = new StatusPoll(page, { consume: async () => ({ info: { timeline: 5 } }) });
  poll.start();
  await wait(0);
  expect(page.setTimeline).toHaveBeenLastCalledWith(5);
  expect(page.pollStatusSync).toHaveBeenCalledTimes(1);
});

it("failed status polls are retried with increasing delays", async () => {
  const times: number[] = [];
  const start = Date.now();
  page.pollStatusSync.mockImplementation(async () => {
    times.push((Date.now() - start) / 1000);
    if (times.length < 8) throw new TransientNetworkError("Busy");
    return status;
  });
  poll.start();
  await wait(60 * MINUTE);
  // The gaps are 30, 60, 120, 240 and then 480 seconds three times, because the delay doubles at
  // most four times: 30 * 2 ** 4 = 480.
  expect(times).toEqual([0, 30, 90, 210, 450, 930, 1410, 1890]);
  expect(page.receiveInfo).toHaveBeenCalledTimes(1);
});

it("stopping or restarting cancels the previous poll", async () => {
  // Keeps the first request open, so that its answer arrives after the restart.
  const late = withResolvers<typeof status>();
  page.pollStatusSync.mockReturnValueOnce(late.promise).mockRejectedValueOnce(new TransientNetworkError("Busy"));
  poll.start();
  await wait(0);
  poll.start();
  // No wait is needed, because `start` aborts the previous request before its first `await`.
  expect(page.pollStatusSync.mock.calls[0]![0].aborted).toBe(true);
  late.resolve(status);
  await wait(0);
  expect(page.receiveInfo).not.toHaveBeenCalled();
  // The second request has failed by now and its retry is waiting. Without the cancellation, a
  // third call would follow within the ten minutes.
  poll.stop();
  await wait(10 * MINUTE);
  expect(page.pollStatusSync).toHaveBeenCalledTimes(2);
  // An abort ends the polling without a retry, even if `stop` wasn't called.
  page.pollStatusSync.mockRejectedValueOnce(new AbortError("Given up"));
  poll.start();
  await wait(10 * MINUTE);
  expect(page.pollStatusSync).toHaveBeenCalledTimes(3);
});

it("while the push channel is disconnected, missed edits and permissions are polled every minute", async () => {
  const checks = () => [page.actualizeBundles.mock.calls.length, page.setPermissions.mock.calls.length];
  // The failed load must neither hold back the permissions nor prevent the next check in a minute.
  page.actualizeBundles.mockRejectedValueOnce(new Error("Broken"));
  poll.start();
  page.moveTo("actualize");
  await wait(0);
  expect(checks()).toEqual([1, 1]);
  page.moveTo("online");
  page.pollPermissionsSync.mockRejectedValueOnce(new Error("Offline"));
  await wait(MINUTE);
  expect(checks()).toEqual([2, 1]);
  // The minute timer keeps running while connected, but its checks request nothing.
  page.isPushConnected = true;
  await wait(5 * MINUTE);
  expect(checks()).toEqual([2, 1]);
  poll.restartDocumentPolling();
  await wait(0);
  expect(checks()).toEqual([3, 2]);
  page.isPushConnected = false;
  await wait(MINUTE);
  expect(checks()).toEqual([4, 3]);
  // The next check returns without setting another timer.
  runInAction(() => (page.canApplyBundles = false));
  await wait(5 * MINUTE);
  expect(checks()).toEqual([4, 3]);
});

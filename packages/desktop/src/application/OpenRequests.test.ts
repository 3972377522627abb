/*
 * Checks that requested files are opened one at a time in the order of their requests, and that
 * requests wait until the application is ready and are dropped once it quits.
 */
import { service } from "@zorvy/signals";
import { afterEach, expect, test } from "vitest";
import { appSession } from "../appSession.ts";
import { OpenRequests } from "./OpenRequests.ts";

afterEach(() => service.destroy(appSession));

test("files wait until the application is ready, even if they arrive while another one is being opened", async () => {
  const opened: string[] = [];
  const requests = new OpenRequests(async (path) => {
    opened.push(path);
    if (path === "b") requests.request(["d"]);
  });
  requests.request(["a", "b"]);
  requests.request(["c"]);
  expect(opened).toEqual([]);
  await requests.openPending();
  expect(opened).toEqual(["a", "b", "c", "d"]);

  appSession.ready = true;
  requests.request(["e"]);
  appSession.quit = { intent: "normal", phase: "requested" };
  requests.request(["f"]);
  // The opener is called before `request` returns, so "e" is already here without waiting.
  expect(opened.slice(4)).toEqual(["e"]);
});

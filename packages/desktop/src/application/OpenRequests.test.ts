import { service } from "@zorvy/signals";
import { afterEach, expect, test } from "vitest";
import { appSession } from "../appSession.ts";
import { OpenRequests } from "./OpenRequests.ts";

afterEach(() => service.destroy(appSession));

test("files wait until the application is ready, also those that arrive while one is being opened", async () => {
  const opened: string[] = [];
  const requests = new OpenRequests(async (path) => {
    opened.push(path);
    if (path === "b") requests.request("c");
  });
  requests.request("a");
  requests.request("b");
  expect(opened).toEqual([]);
  await requests.openPending();
  expect(opened).toEqual(["b", "c"]);

  appSession.ready = true;
  requests.request("d");
  appSession.quit = { intent: "normal", phase: "requested" };
  requests.request("e");
  expect([opened, appSession.fileToOpen]).toEqual([["b", "c", "d"], undefined]);
});

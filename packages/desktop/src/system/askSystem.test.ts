/*
 * Asks two questions in one call and compares the answers with Node's own values.
 */
import { totalmem } from "node:os";
import { expect, test } from "vitest";
import { askSystem } from "./askSystem.ts";

test("each question gets its own answer about this machine", async () => {
  const { mem, osInfo } = await askSystem("mem", "osInfo");
  expect(mem.total).toBe(totalmem());
  expect(osInfo.arch).toBe(process.arch);
});

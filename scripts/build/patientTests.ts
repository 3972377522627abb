import { vi } from "vitest";

/** As long as `expect.poll` waits: what takes a second on a quiet machine may take ten on a busy one. */
const timeout = 60_000;

const { waitFor, waitUntil } = vi;
vi.waitFor = (callback, options) => waitFor(callback, typeof options === "number" ? options : { timeout, ...options });
vi.waitUntil = (callback, options) =>
  waitUntil(callback, typeof options === "number" ? options : { timeout, ...options });

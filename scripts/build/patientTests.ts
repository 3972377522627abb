/*
 * Makes Vitest's polling helpers wait up to `getWaitLimit()` by default.
 */
import { beforeEach, expect, vi } from "vitest";
import { beginTest, getWaitLimit } from "../../packages/utils/src/testing/getWaitLimit.ts";

/**
 * Saved before they are replaced below, since the replacements would otherwise call themselves
 * endlessly.
 */
const { waitFor, waitUntil } = vi;
const { poll } = expect;
/**
 * A caller's own timeout wins: 500 stays 500.
 */
const patiently = <Options extends { timeout?: number }>(options: number | Options | undefined) =>
  typeof options === "number" ? options : { timeout: getWaitLimit(), ...options };

beforeEach(({ task }) => beginTest(task.timeout));
vi.waitFor = (callback, options) => waitFor(callback, patiently(options));
vi.waitUntil = (callback, options) => waitUntil(callback, patiently(options));
expect.poll = (callback, options) => poll(callback, { timeout: getWaitLimit(), ...options });

/*
 * Round-trips window state through the command-line switch, then probes the size limit from both
 * sides and malformed input.
 */
import { describe, expect, it } from "vitest";
import { readRendererStateBootstrap, rendererStateBootstrap } from "./rendererStateBootstrap.ts";

/**
 * Must equal the module's unexported constant; otherwise the malformed cases below would pass
 * merely because no switch is found.
 */
const SWITCH = "--zorvy-renderer-state-bootstrap=";

describe("rendererStateBootstrap", () => {
  it("passes a state in one command-line argument", () => {
    const state = { authEnvironment: null, "feature-flags": { flags: ["да"], revision: 2 } };
    expect(readRendererStateBootstrap(["--other", rendererStateBootstrap(state), "last"])).toEqual(state);
  });

  it("refuses a state that is too long for a command line", () => {
    const state = (length: number) => ({ a: "x".repeat(length) });
    // Each "x" stays one character when encoded, so the total length is this overhead plus
    // `length`.
    const overhead = rendererStateBootstrap(state(0)).length;
    const longest = rendererStateBootstrap(state(16_384 - overhead));
    expect(longest).toHaveLength(16_384);
    expect(readRendererStateBootstrap([longest])).toEqual(state(16_384 - overhead));
    // JSON tolerates the trailing space, so only the length check, at 16,385, empties the result.
    expect(readRendererStateBootstrap([`${longest} `])).toEqual({});
    expect(() => rendererStateBootstrap(state(16_385 - overhead))).toThrow("exceeds the size limit");
    expect(() => rendererStateBootstrap({ a: 1n })).toThrow("is not serializable");
  });

  // In order: broken percent-encoding, the array `[1]`, a non-object, and truncated JSON.
  it.each(["%", "%5B1%5D", "null", "{"])("reads %s as an empty state", (text) => {
    expect(readRendererStateBootstrap([SWITCH + text])).toEqual({});
  });
});

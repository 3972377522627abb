/*
 * Checks the flags derived from Node.js platform names and the system read from user agents. The
 * user agents include ones that mention more than one system.
 */
import { expect, it } from "vitest";
import { detectOs } from "./detectOs.ts";
import { platformFlagsOf } from "./platformFlags.ts";

it("sets one flag for each platform", () => {
  expect(platformFlagsOf("freebsd")).toEqual({ isMacOS: false, isWindows: false, isLinux: true });
  expect(platformFlagsOf("darwin")).toEqual({ isMacOS: true, isWindows: false, isLinux: false });
  expect(platformFlagsOf(undefined)).toEqual({ isMacOS: false, isWindows: false, isLinux: false });
});

// The order of the tests in `detectOs` matters here: the Android text also contains "Linux", and
// the Chrome OS text contains "X11". The two equal Macintosh texts differ only in touch points.
it.each([
  ["(iPhone; CPU iPhone OS 17_4_1 like Mac OS X)", 5, { osFamily: "iOS", osVersion: "17.4.1" }],
  ["(Macintosh; Intel Mac OS X 10_15_7) Safari", 5, { osFamily: "iOS" }],
  ["(Macintosh; Intel Mac OS X 10_15_7) Safari", 0, { osFamily: "macOS", osVersion: "10.15.7" }],
  ["(Linux; Android 14; Pixel 8)", 5, { osFamily: "Android", osVersion: "14" }],
  ["(Windows NT 10.0; Win64; x64)", 10, { osFamily: "Windows", osVersion: "10.0" }],
  ["(X11; CrOS x86_64 14541.0.0)", 0, { osFamily: "Chrome OS" }],
  ["(X11; Ubuntu)", 0, { osFamily: "Linux" }],
  ["", 0, {}],
])("reads the system of %s with %d touch points", (userAgent, touchPoints, os) => {
  expect(detectOs(userAgent, touchPoints)).toEqual(os);
});

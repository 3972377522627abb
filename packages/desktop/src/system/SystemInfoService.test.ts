/*
 * Checks how raw platform, name and release values become the family and version shown in logs,
 * first with an injected reader and then with the real one.
 */
import { expect, test } from "vitest";
import { SystemInfoService } from "./SystemInfoService.ts";

// On Windows the build decides: 22631 is at least 22000 and gives "11", 19045 gives "10". Release
// 6.3 is below 10 and has no name.
test.each([
  ["win32", "Microsoft Windows 11 Pro", "10.0.22631", "Windows", "11"],
  ["win32", "Microsoft Windows 10 Pro", "10.0.19045", "Windows", "10"],
  ["win32", "Microsoft Windows 8.1", "6.3.9600", "Windows", "unknown"],
  ["darwin", "macOS", "14.4.1", "macOS", "14.4"],
  ["darwin", "macOS", "", "macOS", "unknown"],
  ["linux", "Ubuntu", "24.04", "Linux", "Ubuntu 24.04"],
  ["linux", "", "", "Linux", "unknown"],
  ["freebsd", "FreeBSD", "14.0", "unknown", "unknown"],
])("%s, %s %s, is %s %s", async (platform, distro, release, osFamily, osVersion) => {
  const service = new SystemInfoService(async () => ({ platform, distro, release, kernel: "6.1" }));
  expect(await service.getInfo()).toMatchObject({ osFamily, osVersion });
});

test("the current system has a name", async () => {
  const { osVersion, kernelVersion } = await new SystemInfoService().getInfo();
  expect(osVersion).not.toBe("unknown");
  // The kernel version is collected on Linux only, so this expectation holds there.
  expect(kernelVersion).toMatch(/^\d+\./);
});

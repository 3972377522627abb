export type DetectedOs = {
  osFamily?: "iOS" | "macOS" | "Android" | "Windows" | "Chrome OS" | "Linux";
  osVersion?: string;
};

/** Reads the operating system and, if present, its version from a browser's user agent. */
export function detectOs(userAgent: string, touchPoints: number): DetectedOs {
  const find = (pattern: RegExp) => pattern.exec(userAgent)?.[1]?.replaceAll("_", ".");
  const iOS = find(/(?:iPhone|iPad|iPod).* OS (\d+(?:_\d+)*)/);
  if (iOS) return { osFamily: "iOS", osVersion: iOS };
  const macOS = find(/Mac OS X (\d+(?:[_.]\d+)*)/);
  // A tablet may identify itself as a desktop, but no desktop of this system has a touch screen.
  if (macOS) return touchPoints > 1 ? { osFamily: "iOS" } : { osFamily: "macOS", osVersion: macOS };
  const android = find(/Android (\d+(?:\.\d+)*)/);
  if (android) return { osFamily: "Android", osVersion: android };
  const windows = find(/Windows NT (\d+\.\d+)/);
  if (windows) return { osFamily: "Windows", osVersion: windows };
  if (userAgent.includes("CrOS")) return { osFamily: "Chrome OS" };
  return /Linux|X11/.test(userAgent) ? { osFamily: "Linux" } : {};
}

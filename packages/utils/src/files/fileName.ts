/** The two sets of rules for file names. */
export type NamePlatform = "windows" | "posix";

export type FileNameIssue =
  "empty" | "invalid-chars" | "reserved" | "trailing-dot-or-space" | "leading-dot" | "too-long";

const MAX_LENGTH = 255;
const FORBIDDEN: Record<NamePlatform, RegExp> = { windows: /[<>:"/\\|?*]/, posix: /[/\0]/ };

/** Returns the first reason why a name can't be used on a platform, or `undefined` if it is valid. */
export function fileNameIssue(name: string | undefined, platform: NamePlatform = "windows"): FileNameIssue | undefined {
  if (!name?.trim()) return "empty";
  if (hasForbiddenChars(name, platform)) return "invalid-chars";
  if (platform === "windows") {
    if (isReservedName(name)) return "reserved";
    if (/[\s.]$/.test(name)) return "trailing-dot-or-space";
  }
  return nameLength(name, platform) > MAX_LENGTH ? "too-long" : undefined;
}

/**
 * Checks the name that a user types for an existing file, and appends the file's extension if it is missing. The result
 * is valid on every platform, because documents are shared between them.
 */
export function validateFileName(
  typed: string,
  currentName: string,
): { ok: true; name: string } | { ok: false; issue: FileNameIssue } {
  const fail = (issue: FileNameIssue) => ({ ok: false as const, issue });
  let name = typed.trim().replace(/[\s.]+$/, "");
  if (!name) return fail("empty");
  if (hasForbiddenChars(name, "windows")) return fail("invalid-chars");
  if (name.startsWith(".")) return fail("leading-dot");
  const { ext } = splitExtension(currentName);
  if (!name.toLowerCase().endsWith(ext.toLowerCase())) name += ext;
  if (isReservedName(name)) return fail("reserved");
  if (nameLength(name, "posix") > MAX_LENGTH) return fail("too-long");
  return { ok: true, name };
}

/**
 * Returns the file name that a user has typed in a dialog, with one of `extensions`: the first, unless it already ends
 * with another. Any other text after a dot, such as a year, belongs to the name. Dialogs keep the proposed extension,
 * so a user who types the extension, too, gets it twice; the second is removed.
 */
export function withExtension(name: string, extensions: readonly string[]): string {
  const isSame = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();
  const { stem, ext } = splitExtension(name);
  if (!extensions.some((extension) => isSame(extension, ext))) return name + (extensions[0] ?? "");
  return isSame(splitExtension(stem).ext, ext) ? stem : name;
}

/** Splits a name before its last dot. A name whose only dot is at its start has no extension. */
export function splitExtension(name: string): { stem: string; ext: string } {
  const dot = name.lastIndexOf(".");
  return dot > 0 ? { stem: name.slice(0, dot), ext: name.slice(dot) } : { stem: name, ext: "" };
}

/**
 * Returns the length of a name or path as the platform counts it: in UTF-16 units on Windows, in UTF-8 bytes elsewhere.
 */
export function nameLength(name: string, platform: NamePlatform): number {
  return platform === "windows" ? name.length : new TextEncoder().encode(name).length;
}

/** Whether a name contains control characters, such as line breaks. */
export function hasControlChars(name: string): boolean {
  return /[\0-\x1F]/.test(name);
}

function hasForbiddenChars(name: string, platform: NamePlatform): boolean {
  return FORBIDDEN[platform].test(name) || (platform === "windows" && hasControlChars(name));
}

/** Whether the part before the first dot is a reserved device name of Windows. */
function isReservedName(name: string): boolean {
  return /^(?:con|prn|aux|nul|com[1-9]|lpt[1-9])(?:\.|$)/i.test(name);
}

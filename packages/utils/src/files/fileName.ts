/** The two sets of rules for file names. */
export type NamePlatform = "windows" | "posix";

/** Why a file name cannot be used. */
export type FileNameIssue =
  "empty" | "invalid-chars" | "reserved" | "trailing-dot-or-space" | "leading-dot" | "too-long";

const MAX_LENGTH = 255;
const FORBIDDEN: Record<NamePlatform, RegExp> = { windows: /[<>:"/\\|?*]/, posix: /[/\0]/ };

/** The first thing that keeps a name from being used on a platform. */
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
 * Checks the name that a user types for an existing file and completes it with the file's extension. The result can be
 * used on every platform, because documents travel.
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
 * The name of a file from a dialog, with one of these extensions: the first, unless it ends in another. Whatever else
 * follows a dot, such as a year, belongs to the name. Dialogs leave the proposed extension in place, so who types it,
 * too, has it twice.
 */
export function withExtension(name: string, extensions: readonly string[]): string {
  const isSame = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();
  const { stem, ext } = splitExtension(name);
  if (!extensions.some((extension) => isSame(extension, ext))) return name + (extensions[0] ?? "");
  return isSame(splitExtension(stem).ext, ext) ? stem : name;
}

/** Splits a name before its last dot; a name that only begins with a dot has no extension. */
export function splitExtension(name: string): { stem: string; ext: string } {
  const dot = name.lastIndexOf(".");
  return dot > 0 ? { stem: name.slice(0, dot), ext: name.slice(dot) } : { stem: name, ext: "" };
}

/** The length of a name or path as the platform counts it: in UTF-16 units on Windows, in UTF-8 bytes elsewhere. */
export function nameLength(name: string, platform: NamePlatform): number {
  return platform === "windows" ? name.length : new TextEncoder().encode(name).length;
}

/** Whether a name has characters that move a cursor or end a line in place of showing something. */
export function hasControlChars(name: string): boolean {
  return /[\0-\x1F]/.test(name);
}

function hasForbiddenChars(name: string, platform: NamePlatform): boolean {
  return FORBIDDEN[platform].test(name) || (platform === "windows" && hasControlChars(name));
}

/** Whether the part before the first dot names a device of Windows. */
function isReservedName(name: string): boolean {
  return /^(?:con|prn|aux|nul|com[1-9]|lpt[1-9])(?:\.|$)/i.test(name);
}

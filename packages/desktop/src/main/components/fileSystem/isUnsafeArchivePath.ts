/** Whether an entry's path would lead out of the folder that an archive is unpacked into, or names nothing. */
export function isUnsafeArchivePath(path: string): boolean {
  return !path || path.includes("\0") || /^(?:[a-z]:)?[/\\]/i.test(path) || path.split(/[/\\]/).includes("..");
}

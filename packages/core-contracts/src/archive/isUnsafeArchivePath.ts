/** Whether the path of an archive entry is empty or outside the folder of the archive. */
export function isUnsafeArchivePath(path: string): boolean {
  const name = path.replaceAll("\\", "/");
  return name === "" || name.includes("\0") || /^(\/|[a-z]:\/)/i.test(name) || name.split("/").includes("..");
}

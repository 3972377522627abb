/** Whether the name of an archive entry could lead outside the folder that an archive stands for, or names nothing. */
export function isUnsafeArchivePath(path: string): boolean {
  const name = path.replaceAll("\\", "/");
  return name === "" || name.includes("\0") || /^(\/|[a-z]:\/)/i.test(name) || name.split("/").includes("..");
}

/** The name of a part in the content-type table: its path in the archive with a slash in front. */
export function toPartName(path: string): string {
  return path.startsWith("/") ? path : `/${path}`;
}

function stripLeadingSlash(name: string): string {
  return name.startsWith("/") ? name.slice(1) : name;
}

/** What follows the last point of a file's name, in the letters it is written in. */
export function extensionOf(path: string): string | undefined {
  return /\.([^./\\]+)$/.exec(path)?.[1];
}

const packageXmlExtensions: ReadonlySet<string> = new Set(["xml", "rels", "vml"]);

/** Whether the name of a part says that it is XML. */
export function isXmlPart(path: string, extensions = packageXmlExtensions): boolean {
  return extensions.has(extensionOf(path) ?? "");
}

/** Where the relationships of a part are kept; of the package itself for the empty path. */
export function relationshipsPathFor(path: string): string {
  const slash = path.lastIndexOf("/") + 1;
  return `${path.slice(0, slash)}_rels/${path.slice(slash)}.rels`;
}

export function normalizePartPath(path: string): string {
  const segments: string[] = [];
  for (const segment of path.split("/")) {
    if (segment === "..") segments.pop();
    else if (segment !== "" && segment !== ".") segments.push(segment);
  }
  return segments.join("/");
}

/** How a relationship of a part names another part: from the folder that the first one lies in. */
export function relationshipTargetFor(path: string, sourcePath: string): string {
  const folders = sourcePath.split("/").slice(0, -1);
  const segments = path.split("/");
  let shared = 0;
  while (shared < folders.length && folders[shared] === segments[shared]) shared++;
  return [...folders.slice(shared).fill(".."), ...segments.slice(shared)].join("/");
}

/** The path that a relationship of a part leads to; of the package itself for the empty source path. */
export function resolveRelationshipTarget(target: string, sourcePath: string): string {
  const path = target.replaceAll("\\", "/");
  if (path.startsWith("/")) return normalizePartPath(path);
  const source = stripLeadingSlash(sourcePath.replaceAll("\\", "/"));
  return normalizePartPath(source.slice(0, source.lastIndexOf("/") + 1) + path);
}

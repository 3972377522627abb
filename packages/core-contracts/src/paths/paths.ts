/** Returns the name of a part in the content type table: its path with a leading slash. */
export function toPartName(path: string): string {
  return path.startsWith("/") ? path : `/${path}`;
}

function stripLeadingSlash(name: string): string {
  return name.startsWith("/") ? name.slice(1) : name;
}

/** Returns the extension of a file name, without the dot and in its original case. */
export function extensionOf(path: string): string | undefined {
  return /\.([^./\\]+)$/.exec(path)?.[1];
}

const packageXmlExtensions: ReadonlySet<string> = new Set(["xml", "rels", "vml"]);

/** Whether a part is XML according to its extension. */
export function isXmlPart(path: string, extensions = packageXmlExtensions): boolean {
  return extensions.has(extensionOf(path) ?? "");
}

/** Returns the path of a part's relationships. The empty path is the package itself. */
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

/** Returns the path of a part relative to the folder of the part that refers to it. */
export function relationshipTargetFor(path: string, sourcePath: string): string {
  const folders = sourcePath.split("/").slice(0, -1);
  const segments = path.split("/");
  let shared = 0;
  while (shared < folders.length && folders[shared] === segments[shared]) shared++;
  return [...folders.slice(shared).fill(".."), ...segments.slice(shared)].join("/");
}

/** Returns the path of a relationship's target. The empty source path is the package itself. */
export function resolveRelationshipTarget(target: string, sourcePath: string): string {
  const path = target.replaceAll("\\", "/");
  if (path.startsWith("/")) return normalizePartPath(path);
  const source = stripLeadingSlash(sourcePath.replaceAll("\\", "/"));
  return normalizePartPath(source.slice(0, source.lastIndexOf("/") + 1) + path);
}

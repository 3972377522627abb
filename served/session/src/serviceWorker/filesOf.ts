/** A file of the build, as the build lists it. */
interface BuiltFile {
  readonly file: string;
  readonly css?: readonly string[];
  readonly imports?: readonly string[];
  readonly dynamicImports?: readonly string[];
}

/** All code behind a page, also what it loads on first use. Fonts and the like are kept when they are used. */
export function filesOf(entry: string, built: Readonly<Record<string, BuiltFile>>): string[] {
  const reached = new Set([entry]);
  const files: string[] = [];
  for (const name of reached) {
    if (!built[name]) continue;
    const { file, css = [], imports = [], dynamicImports = [] } = built[name];
    // What lies elsewhere is for developers only.
    if (!file.startsWith("assets/")) continue;
    files.push(file, ...css);
    for (const imported of [...imports, ...dynamicImports]) reached.add(imported);
  }
  return files;
}

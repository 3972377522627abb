/** An entry in the build's list of files. */
interface BuiltFile {
  readonly file: string;
  readonly css?: readonly string[];
  readonly imports?: readonly string[];
  readonly dynamicImports?: readonly string[];
}

/**
 * Returns all scripts and styles of a web page, including those that it loads on first use. Fonts and other files are
 * cached when they are used.
 */
export function listPageFiles(entry: string, built: Readonly<Record<string, BuiltFile>>): string[] {
  const reached = new Set([entry]);
  const files: string[] = [];
  for (const name of reached) {
    if (!built[name]) continue;
    const { file, css = [], imports = [], dynamicImports = [] } = built[name];
    // Files elsewhere are only for developers.
    if (!file.startsWith("assets/")) continue;
    files.push(file, ...css);
    for (const imported of [...imports, ...dynamicImports]) reached.add(imported);
  }
  return files;
}

/**
 * A map by the paths of parts. Programs don't always write a path the same way twice, so what isn't found letter by
 * letter is found without regard to capitals and percent signs: no package may hold two parts that differ only in
 * these.
 */
export class PathMap<Value> {
  private readonly byPath = new Map<string, Value>();
  private readonly paths = new Map<string, string>();

  /** The path under which a value is stored, as it was first written. */
  pathOf(path: string): string | undefined {
    return this.byPath.has(path) ? path : this.paths.get(looseForm(path));
  }

  get(path: string): Value | undefined {
    const stored = this.pathOf(path);
    return stored === undefined ? undefined : this.byPath.get(stored);
  }

  set(path: string, value: Value): void {
    this.byPath.set(path, value);
    this.paths.set(looseForm(path), path);
  }

  delete(path: string): void {
    const stored = this.pathOf(path);
    if (stored === undefined) return;
    this.byPath.delete(stored);
    this.paths.delete(looseForm(stored));
  }

  values(): IterableIterator<Value> {
    return this.byPath.values();
  }
}

function looseForm(path: string): string {
  try {
    return decodeURIComponent(path).toLowerCase();
  } catch {
    return path.toLowerCase();
  }
}

/**
 * A map by part paths. Programs write the same path in different ways, so a path without an exact match is also found
 * if it only differs in case and percent-encoding. A package can't contain two parts whose paths differ only in that
 * way.
 */
export class PathMap<Value> {
  private readonly byPath = new Map<string, Value>();
  private readonly paths = new Map<string, string>();

  /** Returns the stored form of a path. */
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

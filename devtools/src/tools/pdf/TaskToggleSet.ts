import { observable } from "@zorvy/signals";

/** Named switches for optional behaviour, all off by default. */
export class TaskToggleSet {
  readonly map = observable.map<string, boolean>([], { deep: false });

  constructor() {
    for (const name of ["manualSaveRestore", "mergePdfFromBatches", "cleanup"]) this.register(name);
  }

  /** In the order of registration. */
  get list(): { key: string; enabled: boolean }[] {
    return Array.from(this.map, ([key, enabled]) => ({ key, enabled }));
  }

  register(name: string): void {
    this.map.set(name, false);
  }

  toggle(name: string, enabled = !this.has(name)): void {
    this.map.set(name, enabled);
  }

  has(name: string): boolean {
    return this.map.get(name) ?? false;
  }
}

import { event } from "@zorvy/signals";

/** Tells whoever depends on it that it has ended. */
export class DestroyNotifier {
  readonly onDestroy = event();

  destroy(): void {
    this.onDestroy.fire();
    this.onDestroy.clear();
  }
}

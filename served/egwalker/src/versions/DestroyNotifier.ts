import { event } from "@zorvy/signals";

/** Notifies dependent objects when it is destroyed. */
export class DestroyNotifier {
  readonly onDestroy = event();

  destroy(): void {
    this.onDestroy.fire();
    this.onDestroy.clear();
  }
}

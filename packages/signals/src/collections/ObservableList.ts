/*
 * Reads of the ends and the size register with one atom; removing, clearing and placing report to
 * that same atom once the inherited work is done.
 */
import { LinkedList, type ListItem } from "@zorvy/utils";
import { LazyAtom } from "../state/LazyAtom.ts";

/** A linked list with a single signal: any change runs all its readers again. */
export class ObservableList<Value> extends LinkedList<Value> {
  private readonly atom = new LazyAtom("ObservableList");

  override get left(): ListItem<Value> | undefined {
    this.atom.reportObserved();
    return super.left;
  }

  override get right(): ListItem<Value> | undefined {
    this.atom.reportObserved();
    return super.right;
  }

  override get size(): number {
    this.atom.reportObserved();
    return super.size;
  }

  override deleteNode(item: ListItem<Value>): this {
    super.deleteNode(item);
    this.atom.reportChanged();
    return this;
  }

  override clear(): this {
    super.clear();
    this.atom.reportChanged();
    return this;
  }

  protected override place(x: Value | ListItem<Value>, next: ListItem<Value> | undefined): ListItem<Value> {
    const item = super.place(x, next);
    // Reported last, because a reader may run at once, and must then find the new item already
    // linked.
    this.atom.reportChanged();
    return item;
  }
}

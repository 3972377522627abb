import { runInReactivity, untracked } from "@zorvy/signals";
import { isPlainObject, plainCopy } from "@zorvy/utils";
import { deepMerge } from "../../common/applyData.ts";
import { hasBase } from "../../common/BasedNode.ts";
import { field, hasType } from "../../common/fields.ts";
import { ModelNode } from "../../common/ModelNode.ts";
import { takeTimestamp } from "../../common/modelClock.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { valuesChangedByDiff } from "./appliedChange.ts";
import { RevisionNode } from "./RevisionNode.ts";
import { revisionableFieldsOf } from "./revisionable.ts";
import type { RevisionDiff } from "./revisionDiff.ts";

/** The properties with a change applied, and the data that they were calculated from. */
interface AppliedChange {
  values: Snapshot;
  diff: RevisionDiff;
  sources: Snapshot;
  moment: number;
}

/**
 * A revision that changes properties. It is the `change` member of the node with the properties, and this node keeps
 * their previous values.
 */
@registerNodeType
export class ChangeRevisionNode extends RevisionNode {
  static override _typeName: string | undefined = "ChangeRevisionNode";

  #applied: AppliedChange | undefined;
  #willInvalidate = false;

  /** The changed values. Always replaced, never modified. */
  @field @hasType({}) accessor diff: RevisionDiff = {};

  /** The properties with the change applied, by member name. Must not be modified. */
  get result(): Readonly<Snapshot> {
    const { base } = this;
    if (!base) return {};
    if (base.hasRoot) base.root.observeChanges?.();
    return untracked(() => {
      if (!this.#isCurrent(base)) this.#apply(base);
      return this.#applied!.values;
    });
  }

  #isCurrent(base: ModelNode): boolean {
    if (!this.#applied) return false;
    const { sources, diff, moment } = this.#applied;
    if (base.changedAt <= moment) return true;
    if (diff !== this.diff) return false;
    // The base can contain more than the properties: `changedAt` of a section changes with every edit in it.
    for (const name in sources) {
      const source = (base as Snapshot)[name];
      if (source !== sources[name] || (source instanceof ModelNode && source.changedAt > moment)) return false;
    }
    return true;
  }

  #apply(base: ModelNode): void {
    const previous = this.#applied;
    const { diff } = this;
    const sources: Snapshot = {};
    const values = valuesChangedByDiff(base, diff);
    for (const [name, { classOf }] of revisionableFieldsOf(base.constructor)) {
      const source = (base as Snapshot)[name];
      sources[name] = source;
      if (!(name in values)) values[name] = source;
      else if (!isPlainObject(values[name])) continue;
      else if (classOf) values[name] = this.#makeRecord(base, source, values[name], classOf);
      else values[name] = deepMerge(plainCopy(source) ?? {}, values[name]);
    }
    this.#applied = { values, diff, sources, moment: takeTimestamp() };
    for (const name in previous?.values) {
      const record = previous.values[name];
      if (record instanceof ModelNode && record !== previous.sources[name]) record.destroy();
    }
  }

  /** Creates a record with the change applied. It doesn't need to be reactive, because it is never modified. */
  #makeRecord(base: ModelNode, source: ModelNode | undefined, changes: Snapshot, classOf: () => any): ModelNode {
    return runInReactivity({ reactive: false }, () => {
      const record: ModelNode = source?.clone() ?? new (classOf())();
      record.update(changes, true);
      if (hasBase(record)) record.setBase(base, { isChange: false });
      return record;
    });
  }

  /** Updates the display of the changed node after the current task. */
  override markChanged(): void {
    super.markChanged();
    const { registry } = this;
    if (!registry || this.#willInvalidate) return;
    this.#willInvalidate = true;
    queueMicrotask(() => {
      this.#willInvalidate = false;
      const node = this.getTreeNode();
      if (node && !this.destroyed) registry.invalidate(node);
    });
  }
}

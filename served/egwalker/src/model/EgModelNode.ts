import { assert, plainCopy } from "@zorvy/utils";
import { assertIsDefined } from "./assertIsDefined.ts";
import { EgIdentical } from "./EgIdentical.ts";
import { egModelRefStore } from "./EgModelRefStore.ts";
import { egFindNodeType } from "./egNodeTypes.ts";
import { egSafeUpdate } from "./egSafeUpdate.ts";
import { readAliased, serializedFields } from "./fields.ts";
import { ProxyCollection } from "./ProxyCollection.ts";
import { RefIdCounter } from "./RefIdCounter.ts";

/** A node as plain data, with short names for frequent members: "_tp" is its type. */
export type EgSnapshot = Record<string, any>;

export interface EgSnapshotOptions {
  /** Whether to include members that are `undefined`. */
  readonly preserveUndefined?: boolean;
  /** Whether to include the names of types. `true` by default. */
  readonly withTypeName?: boolean;
  /** Whether a node that occurs several times is written only once, under `_refs`. `true` by default. */
  readonly withRefs?: boolean;
  /** Whether to include the children of tree nodes. `true` by default. */
  readonly withChildren?: boolean;
  readonly withId?: boolean;
  /** Members to leave out, also of nested nodes. */
  readonly excludeKeys?: Set<string>;
  readonly refs?: Map<EgModelNode, EgSnapshot>;
  readonly rootRefs?: EgSnapshot[];
  readonly getRefId?: RefIdCounter;
}

type NodeClass<T extends EgModelNode = EgModelNode> = (abstract new (
  ...args: any[]
) => T) & {
  _typeName: string | undefined;
};

/**
 * A node of the small model that is part of the collaborative core. It works like that of documents, but can't be
 * observed, and drops data without a matching member.
 */
export abstract class EgModelNode extends EgIdentical {
  static readonly isLeaf: boolean = false;

  /** Returns the class for snapshots of this type, which must be this class or derive from it. */
  static implemented<T extends EgModelNode>(this: NodeClass<T>, typeName: string): NodeClass<T> & typeof EgModelNode {
    if (this._typeName !== undefined) {
      const names = `Defined: ${this._typeName}, received: ${typeName}`;
      assert(this._typeName === typeName, `TypeNames not matched in ModelNode.implemented. ${names}`);
      return this as any;
    }
    const Class = egFindNodeType(typeName);
    assertIsDefined(Class, `Not found class for typeName ${typeName}`);
    assert(Class === this || Class.prototype instanceof this, `Expected class ${Class._typeName} extends ${this.name}`);
    return Class;
  }

  /** Creates a node with all its content from a snapshot. */
  static from<T extends EgModelNode>(this: NodeClass<T>, snapshot: EgSnapshot): T {
    const Class = this as unknown as typeof EgModelNode;
    if (!Class.isImplemented) {
      const typeName = readAliased(this, snapshot, "_typeName");
      if (typeof typeName !== "string") {
        throw new TypeError(`Expected string _typeName value ${JSON.stringify(snapshot)}`);
      }
      return Class.implemented(typeName).from(snapshot) as T;
    }
    const { _refs, _ref, ...data } = snapshot;
    const { store } = egModelRefStore;
    const isOutermost = store.size === 0;
    try {
      if (_refs?.length) defineSharedNodes(_refs);
      const node = store.get(_ref);
      if (!node) return Class.new(data) as T;
      const message = `Saved ref has not expected _typeName ${node._typeName}, expected ${this._typeName}`;
      EgIdentical.asserts.call(this as any, node, message);
      return node as T;
    } finally {
      if (isOutermost) store.clear();
    }
  }

  /** Creates an empty node for a snapshot, without reading its data. */
  static create<T extends EgModelNode>(this: NodeClass<T>, _snapshot: EgSnapshot, ...args: unknown[]): T {
    return new (this as any)(...args);
  }

  static new<T extends EgModelNode>(this: NodeClass<T>, snapshot: EgSnapshot, ...args: unknown[]): T {
    return (this as any).create(snapshot, ...args).define(snapshot);
  }

  static define<T extends EgModelNode>(node: T, snapshot: EgSnapshot): T {
    return node.define(snapshot);
  }

  define(snapshot: EgSnapshot): this {
    return this.update(snapshot);
  }

  update(data: EgSnapshot, merge = false): this {
    egSafeUpdate(this, [], data, merge);
    return this;
  }

  serialize(options: EgSnapshotOptions = {}): EgSnapshot {
    const all = {
      ...options,
      excludeKeys: options.excludeKeys ?? new Set(),
      refs: options.refs ?? new Map<EgModelNode, EgSnapshot>(),
      rootRefs: options.rootRefs ?? [],
      getRefId: options.getRefId ?? new RefIdCounter(),
    };
    const { withTypeName = true, withRefs = true, preserveUndefined = false, excludeKeys, refs, rootRefs } = all;
    const names = serializedFields(this.constructor);
    const typeKey = names.get("_typeName")!;
    const record: EgSnapshot = {};
    if (withRefs) {
      const known = refs.get(this);
      if (known) {
        known._ref ??= all.getRefId.next();
        rootRefs[known._ref] = known;
        return { _ref: known._ref, [typeKey]: this._typeName };
      }
      refs.set(this, record);
    }
    if (!withTypeName) excludeKeys.add("_typeName");
    for (const [name, alias] of names) {
      const value: unknown = (this as EgSnapshot)[name];
      if (excludeKeys.has(name) || (value === undefined && !preserveUndefined)) continue;
      const written = write(value, all);
      if (!(value instanceof ProxyCollection) || written.length) record[alias] = written;
    }
    if (!options.rootRefs && rootRefs.length) record._refs = takeBodies(rootRefs, typeKey);
    return record;
  }

  data(options?: EgSnapshotOptions): EgSnapshot {
    return this.serialize({ withTypeName: true, ...options });
  }

  snap(options?: EgSnapshotOptions): EgSnapshot {
    return this.serialize({ withTypeName: true, ...options });
  }

  /** Equal for nodes with the same data. */
  hash(options?: EgSnapshotOptions): string {
    return JSON.stringify(this.data({ withRefs: false, ...options }));
  }

  clone(options?: EgSnapshotOptions): this {
    const snapshot = this.serialize({ ...options, withTypeName: true, withRefs: true });
    return (this.constructor as typeof EgModelNode).from(snapshot) as this;
  }

  /** Overridden by nodes that have to be released. */
  destroy(): void {}
}

function write(value: unknown, options: EgSnapshotOptions): any {
  if (value instanceof EgModelNode) return value.serialize(options);
  return value instanceof ProxyCollection ? Array.from(value, (entry) => write(entry, options)) : plainCopy(value);
}

/**
 * Moves the data of nodes that occur several times from their first occurrence into a list, so that every occurrence is
 * a reference.
 */
function takeBodies(rootRefs: readonly EgSnapshot[], typeKey: string): EgSnapshot[] {
  return rootRefs.map((record) => {
    const { _ref, ...body } = record;
    for (const key of Object.keys(body)) if (key !== "_refs" && key !== typeKey) delete record[key];
    return body;
  });
}

/** Creates all shared nodes before it reads their data, because they may refer to each other. */
function defineSharedNodes(refs: readonly EgSnapshot[]): void {
  const { store } = egModelRefStore;
  for (const [index, body] of refs.entries()) {
    const typeName = readAliased(EgModelNode, body, "_typeName");
    assertIsDefined(typeName, "Cannot create ref without defined _typeName");
    store.set(index, EgModelNode.implemented(typeName as string).create(body) as EgModelNode);
  }
  for (const [index, body] of refs.entries()) store.get(index)!.define(body);
}

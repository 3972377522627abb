import { logger, observable, reactivityOf, runInAction, runInReactivity } from "@zorvy/signals";
import { isPlainObject, plainCopy, VError } from "@zorvy/utils";
import { isBased } from "./BasedNode.ts";
import { ModelNode, type NodeClass } from "./ModelNode.ts";
import { modelRefStore } from "./ModelRefStore.ts";
import { declareMember, declareType } from "./members.ts";
import { lookNow, makeQuietly } from "./modelClock.ts";
import { findNodeType } from "./nodeTypes.ts";
import type { ValueOf, ValueType } from "./valueTypes.ts";

type Accessor<This, Value> = ClassAccessorDecoratorTarget<This, Value>;
type AccessorContext<This, Value> = ClassAccessorDecoratorContext<This, Value>;

/**
 * Declares a getter or a plain field as part of the node's data, so that snapshots write it. An `accessor` that data
 * can also be written into is a `field`.
 */
export function serialize(_: unknown, context: DecoratorContext): void {
  declareMember(context.metadata, context.name!);
}

/** Declares a getter that returns more than the node's own data: `read` tells what snapshots write. */
export function serializeAs<This extends object>(read: (node: This) => unknown) {
  return (_: unknown, context: DecoratorContext): void => {
    declareMember(context.metadata, context.name!, { peek: read });
  };
}

/**
 * Says what a member holds: `@field @holds("number") accessor sz: number | undefined`. Data from elsewhere is refused
 * that has something else. A member that begins with a text, a number or a boolean goes on holding such.
 */
export function holds<const Type extends ValueType>(type: Type) {
  return (
    _: Accessor<any, ValueOf<Type> | undefined> | ((this: any) => ValueOf<Type> | undefined),
    context: DecoratorContext,
  ): void => declareType(context.metadata, context.name!, type);
}

/**
 * A member that holds a value: `@field accessor styleId?: string`. It is part of the node's snapshot, observers follow
 * it, and a change of it marks the node as changed.
 */
export function field<This extends ModelNode, Value>(
  target: Accessor<This, Value>,
  context: AccessorContext<This, Value>,
): ClassAccessorDecoratorResult<This, Value> {
  const member = observedMember(target, context);
  declareMember(context.metadata, context.name, { set: member.set });
  return member;
}

/**
 * A field that returns `fallback` while it has no value, and then stays out of snapshots and files. Data that waits to
 * become a node is written as it is, so the node must not say more than the data did.
 */
export function fieldOr<Value>(fallback: Value) {
  return <This extends ModelNode>(
    target: Accessor<This, Value>,
    context: AccessorContext<This, Value>,
  ): ClassAccessorDecoratorResult<This, Value> => {
    const member = observedMember(target, context);
    const peek = (node: This) => member.get!.call(node);
    declareMember(context.metadata, context.name, { peek, set: member.set });
    return {
      ...member,
      get() {
        return peek(this) ?? fallback;
      },
    };
  };
}

/** An observed member that is not part of the data: a link to another node, a value worked out elsewhere. */
export function reference<This extends ModelNode, Value>(
  target: Accessor<This, Value>,
  context: AccessorContext<This, Value>,
): ClassAccessorDecoratorResult<This, Value> {
  return observable.ref(target, context) as ClassAccessorDecoratorResult<This, Value>;
}

function observedMember<This extends ModelNode, Value>(
  target: Accessor<This, Value>,
  context: AccessorContext<This, Value>,
): ClassAccessorDecoratorResult<This, Value> {
  const observed = reference(target, context);
  return {
    ...observed,
    set(value) {
      if (Object.is(target.get.call(this), value)) return;
      observed.set!.call(this, value);
      this.markChanged();
    },
  };
}

/** How a member treats the nodes that it holds. */
export interface NodeFieldOptions {
  /** The node is part of another one; this member only refers to it. */
  isLink?: boolean;
  /** End the node that another one replaces, instead of letting it go. */
  destroysReplaced?: boolean;
  /** Keep the node that the member was first given, and write data into it. */
  keepsNode?: boolean;
  /**
   * Make the node when it is first read; data written before waits as it is. Snapshots leave the node out while it says
   * nothing.
   */
  madeOnUse?: boolean;
}

/**
 * A member that holds a node of its own: `@nodeField(() => RunTreeStyle) accessor styles`. Plain data written into it
 * becomes a node, of the class given or of the type that the data names; the node gets this one as its base.
 */
export function nodeField<This extends ModelNode, Value>(
  classOf?: () => NodeClass<any>,
  { isLink = false, destroysReplaced = false, keepsNode = false, madeOnUse = false }: NodeFieldOptions = {},
) {
  return (
    target: Accessor<This, Value>,
    context: AccessorContext<This, Value>,
  ): ClassAccessorDecoratorResult<This, Value> => {
    const inner = field(target, context);
    const read = (node: This) => inner.get!.call(node);
    /** What a node does when it learns of its document finds it in its place. Observers see both at once. */
    const replace = (owner: This, previous: unknown, node: unknown) => {
      inner.set!.call(owner, node as Value);
      if (isLink) return;
      if (isBased(node)) node.setBase(owner);
      if (!isBased(previous) || previous.base !== owner) return;
      if (destroysReplaced) previous.destroy();
      else previous.setBase(undefined);
    };
    const member: ClassAccessorDecoratorResult<This, Value> = {
      ...inner,
      get() {
        const value = read(this);
        if (!madeOnUse || value instanceof ModelNode) return value;
        return makeMember(this, target, classOf!(), value as object | undefined);
      },
      init(value) {
        if (!isLink && isBased(value)) value.setBase(this, { isChange: false });
        return inner.init ? inner.init.call(this, value) : value;
      },
      set(value) {
        let previous = target.get.call(this) as unknown;
        if (previous === value) return;
        if (keepsNode && !madeOnUse && previous && !value) {
          const { _typeName } = this;
          const name = String(context.name);
          return logger.warn(`Try to set undefined for only update field ${name} of ${_typeName}`, "model");
        }
        if (madeOnUse && isPlainObject(value)) {
          if (previous === undefined && canWait(value)) {
            // Who writes data into a reactive node may go on using it.
            inner.set!.call(this, reactivityOf(this).reactive ? plainCopy(value) : value);
            return;
          }
          if (isPlainObject(previous)) previous = member.get!.call(this);
        }
        if (keepsNode && previous instanceof ModelNode && isPlainObject(value)) {
          return updateInPlace(previous, value);
        }
        const node = toNode(value, classOf?.());
        if (!isBased(node) && !isBased(previous)) inner.set!.call(this, node as Value);
        else if (reactivityOf(this).reactive) runInAction(() => replace(this, previous, node));
        else replace(this, previous, node);
      },
    };
    declareMember(context.metadata, context.name, {
      holdsNode: true,
      classOf,
      peek: madeOnUse ? read : undefined,
      set: member.set,
    });
    return member;
  };
}

/** Makes the node that a member is asked for. Reading is no change, so nobody is told. */
function makeMember<This extends ModelNode, Value>(
  owner: This,
  target: Accessor<This, Value>,
  Class: NodeClass<any>,
  data: object | undefined,
): Value {
  return runInReactivity(reactivityOf(owner), () => {
    const node = makeQuietly(() => (data ? toNode(data, Class) : new (Class as any)()));
    if (isBased(node)) node.setBase(owner, { isChange: false });
    // A node that says nothing says what its absence did.
    if (!data) node.forgetChanges();
    target.set.call(owner, node as Value);
    // What is changed in the node from now on has to come up to the owner.
    lookNow();
    return node;
  });
}

/** Whether data can stay as it is for now: nothing in it is a node, refers to one, or is listed by the document. */
function canWait(data: object): boolean {
  for (const key in data) {
    if (key === "change" || key === "_ref") return false;
    const value = (data as Record<string, unknown>)[key];
    if (typeof value === "object" && value !== null && (value instanceof ModelNode || !canWait(value))) return false;
  }
  return true;
}

/**
 * Makes a node of plain data, of the class given or of one derived from it that the data names; nodes, and values that
 * are no data, are returned as they are.
 */
export function toNode(value: unknown, Class: NodeClass<any> | undefined): unknown {
  if (typeof value !== "object" || value === null || value instanceof ModelNode) return value;
  const received = (value as { _typeName?: string })._typeName;
  if (Class?._typeName === undefined || received === undefined || received === Class._typeName) {
    return ((Class ?? ModelNode) as typeof ModelNode).from(value);
  }
  const Derived = findNodeType(received);
  if (Derived?.prototype instanceof Class) return Derived.from(value);
  throw new VError("Not matched typeNames. Expected: {expected}, received: {received}", {
    additional: { expected: Class._typeName, received },
  });
}

/** Writes data, or what a reference to shared data stands for, into a node that stays. */
export function updateInPlace(node: ModelNode, data: object, merge = false): void {
  const { _ref } = data as { _ref?: number };
  const body = _ref === undefined ? data : modelRefStore.bodies[_ref];
  if (!body) return;
  node.update(body, merge);
  // What refers to the same number means this node from now on.
  if (_ref !== undefined) modelRefStore.nodes[_ref] = node;
}

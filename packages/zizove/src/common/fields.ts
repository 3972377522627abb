import { logger, observable, reactivityOf, runInAction, runInReactivity } from "@zorvy/signals";
import { isPlainObject, plainCopy, VError } from "@zorvy/utils";
import { hasBase } from "./BasedNode.ts";
import { ModelNode, type NodeClass } from "./ModelNode.ts";
import { modelRefStore } from "./ModelRefStore.ts";
import { declareMember, declareType } from "./members.ts";
import { runWithoutInvalidation, takeTimestamp } from "./modelClock.ts";
import { findNodeType } from "./nodeTypes.ts";
import type { ValueOf, ValueType } from "./valueTypes.ts";

type Accessor<This, Value> = ClassAccessorDecoratorTarget<This, Value>;
type AccessorContext<This, Value> = ClassAccessorDecoratorContext<This, Value>;

/**
 * Makes a getter or a plain field part of the node's data, so that snapshots contain it. Use `field` for an `accessor`
 * that can also be set from data.
 */
export function serialize(_: unknown, context: DecoratorContext): void {
  declareMember(context.metadata, context.name!);
}

/** Makes a getter part of the node's data. Snapshots contain what `read` returns instead of its value. */
export function serializeAs<This extends object>(read: (node: This) => unknown) {
  return (_: unknown, context: DecoratorContext): void => {
    declareMember(context.metadata, context.name!, { peek: read });
  };
}

/**
 * Declares the type of a member: `@field @hasType("number") accessor sz: number | undefined`. Data from other users
 * with another type is rejected. Not needed if the initial value is a string, a number or a boolean.
 */
export function hasType<const Type extends ValueType>(type: Type) {
  return (
    _: Accessor<any, ValueOf<Type> | undefined> | ((this: any) => ValueOf<Type> | undefined),
    context: DecoratorContext,
  ): void => declareType(context.metadata, context.name!, type);
}

/**
 * Declares a member with a value: `@field accessor styleId?: string`. Snapshots contain it, it is observable, and
 * setting it marks the node as changed.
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
 * Declares a field that returns `fallback` while it has no value. The fallback isn't written to snapshots and files, so
 * that a node has the same data as the record that it was created from.
 */
export function fieldWithFallback<Value>(fallback: Value) {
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

/** Declares an observable member that isn't part of the data, such as a link to another node or a computed value. */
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

/** Options for members that hold nodes. */
export interface NodeFieldOptions {
  /** Whether the member only refers to a node that belongs to another one. */
  isLink?: boolean;
  /** Whether a replaced node is destroyed. Otherwise it only loses its base. */
  destroysReplaced?: boolean;
  /** Whether new data is written into the existing node instead of replacing it. */
  keepsNode?: boolean;
  /**
   * Whether the node is created when it is first read. Until then, its data is kept as it is. Snapshots omit the node
   * while it is blank.
   */
  madeOnUse?: boolean;
}

/**
 * Declares a member that holds a node: `@nodeField(() => RunTreeStyle) accessor styles`. Plain data becomes a node of
 * the given class, or of the class that its `_typeName` names. This node becomes the base of the new one.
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
    /**
     * The member is set before the base, because callbacks that run when the node becomes part of a document read the
     * member.
     */
    const replace = (owner: This, previous: unknown, node: unknown) => {
      inner.set!.call(owner, node as Value);
      if (isLink) return;
      if (hasBase(node)) node.setBase(owner);
      if (!hasBase(previous) || previous.base !== owner) return;
      if (destroysReplaced) previous.destroy();
      else previous.setBase(undefined);
    };
    const member: ClassAccessorDecoratorResult<This, Value> = {
      ...inner,
      get() {
        const value = read(this);
        if (!madeOnUse || value instanceof ModelNode) return value;
        return createMemberNode(this, target, classOf!(), value as object | undefined);
      },
      init(value) {
        if (!isLink && hasBase(value)) value.setBase(this, { isChange: false });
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
          if (previous === undefined && canCreateLater(value)) {
            // The caller may still change the object that it passes to a reactive node.
            inner.set!.call(this, reactivityOf(this).reactive ? plainCopy(value) : value);
            return;
          }
          if (isPlainObject(previous)) previous = member.get!.call(this);
        }
        if (keepsNode && previous instanceof ModelNode && isPlainObject(value)) {
          return updateNodeInPlace(previous, value);
        }
        const node = createNodeFromData(value, classOf?.());
        if (!hasBase(node) && !hasBase(previous)) inner.set!.call(this, node as Value);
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

/** Creates the node of a member on first reading. This isn't a change, so observers aren't notified. */
function createMemberNode<This extends ModelNode, Value>(
  owner: This,
  target: Accessor<This, Value>,
  Class: NodeClass<any>,
  data: object | undefined,
): Value {
  return runInReactivity(reactivityOf(owner), () => {
    const node = runWithoutInvalidation(() => (data ? createNodeFromData(data, Class) : new (Class as any)()));
    if (hasBase(node)) node.setBase(owner, { isChange: false });
    // A node without data is equivalent to no node.
    if (!data) node.forgetChanges();
    target.set.call(owner, node as Value);
    // Starts a new timestamp. Otherwise a later change of the node could have the same one, and would not be passed on
    // to the owner.
    takeTimestamp();
    return node;
  });
}

/**
 * Whether data can be kept without creating a node: it contains no nodes, references, or revisions, which the document
 * lists.
 */
function canCreateLater(data: object): boolean {
  for (const key in data) {
    if (key === "change" || key === "_ref") return false;
    const value = (data as Record<string, unknown>)[key];
    if (typeof value === "object" && value !== null && (value instanceof ModelNode || !canCreateLater(value)))
      return false;
  }
  return true;
}

/**
 * Creates a node from plain data, of the given class or of a derived class that the data names. Nodes and primitive
 * values are returned unchanged.
 */
export function createNodeFromData(value: unknown, Class: NodeClass<any> | undefined): unknown {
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

/** Updates a node from `data`, or from the shared data that `data._ref` refers to, without replacing the node. */
export function updateNodeInPlace(node: ModelNode, data: object, merge = false): void {
  const { _ref } = data as { _ref?: number };
  const body = _ref === undefined ? data : modelRefStore.bodies[_ref];
  if (!body) return;
  node.update(body, merge);
  // Later references with the same number resolve to this node.
  if (_ref !== undefined) modelRefStore.nodes[_ref] = node;
}

import { assert } from "@zorvy/utils";
import { Identical } from "./Identical.ts";
import { registerNodeType } from "./nodeTypes.ts";

/** A type guard for one kind of node. */
export interface KindGuard<T = any> {
  is(value: unknown): value is T;
}

/**
 * The name of a kind of node. Code that only checks the kind of a node imports its identity and not its class:
 * `TextIdentity.is(node)`. The class gets its name from the identity: `@TextIdentity.identifyAndRegister class TextNode
 * …`.
 */
export class Identity<T extends Identical = Identical> implements KindGuard<T> {
  constructor(readonly _typeName: string) {}

  /** An arrow function, so that it can be passed as a test: `findAncestor(node, TableIdentity.is)`. */
  readonly is = (value: unknown): value is T => value instanceof Identical && value._typeName === this._typeName;

  asserts(value: unknown, message?: string): asserts value is T {
    assert(this.is(value), message ?? `Strictly expected to be ${this._typeName}`);
  }

  /** Gives a class this name, but doesn't use the class to read snapshots with this name. */
  readonly identify = (Class: abstract new (...args: any[]) => Identical): void => {
    (Class as unknown as typeof Identical)._typeName = this._typeName;
  };

  /** Gives a class this name, and uses the class to read snapshots with this name. */
  readonly identifyAndRegister = (
    Class: abstract new (...args: any[]) => Identical,
    context: ClassDecoratorContext,
  ): void => {
    this.identify(Class);
    registerNodeType(Class, context);
  };
}

/** Several kinds as one. A node matches if it is of any of them. */
export class IdentityUnion<T = any> implements KindGuard<T> {
  constructor(readonly kinds: readonly KindGuard<T>[]) {}

  readonly is = (value: unknown): value is T => this.kinds.some((kind) => kind.is(value));
}

type NodeOf<K> = K extends KindGuard<infer T> ? T : never;

export function anyOfIdentities<Kinds extends KindGuard[]>(...kinds: Kinds): IdentityUnion<NodeOf<Kinds[number]>> {
  return new IdentityUnion(kinds);
}

import { metadataKey } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import { field, type NodeFieldOptions, nodeField } from "../../common/fields.ts";
import type { ModelNode, NodeClass } from "../../common/ModelNode.ts";
import { ownValue } from "../../common/ownValue.ts";

type Accessor<This, Value> = ClassAccessorDecoratorTarget<This, Value>;
type AccessorContext<This, Value> = ClassAccessorDecoratorContext<This, Value>;

/** How revisions treat a member. */
export interface RevisionableField {
  /** The class of the record in the member, or `undefined` if the member holds a plain value. */
  readonly classOf?: () => NodeClass<any>;
  /** Whether the member holds an array whose entries can be changed separately. */
  readonly isArray?: boolean;
  /** The paths of such arrays within the record, in addition to those that its class declares. */
  readonly arrayPaths?: readonly string[];
}

export interface RevisionableNodeOptions extends NodeFieldOptions, Pick<RevisionableField, "arrayPaths"> {}

type RevisionableFields = ReadonlyMap<string, RevisionableField>;

const declared: unique symbol = Symbol("revisionableFields");
const metadataSymbol: symbol = metadataKey;

/** Declares a `field` whose changes can be tracked: `@revisionable accessor type?: string`. */
export function revisionable<This extends ModelNode, Value>(
  target: Accessor<This, Value>,
  context: AccessorContext<This, Value>,
): ClassAccessorDecoratorResult<This, Value> {
  declare("revisionable", context, {});
  return field(target, context);
}

/** Declares a `field` with an array whose changes can be tracked. A change can replace single entries. */
export function revisionableArray<This extends ModelNode, Value>(
  target: Accessor<This, Value>,
  context: AccessorContext<This, Value>,
): ClassAccessorDecoratorResult<This, Value> {
  declare("revisionableArray", context, { isArray: true });
  return field(target, context);
}

/** Declares a `nodeField` whose changes can be tracked: `@revisionableNode(() => SectionSize) accessor pgSz`. */
export function revisionableNode(
  classOf: () => NodeClass<any>,
  { arrayPaths, ...options }: RevisionableNodeOptions = {},
) {
  return <This extends ModelNode, Value>(
    target: Accessor<This, Value>,
    context: AccessorContext<This, Value>,
  ): ClassAccessorDecoratorResult<This, Value> => {
    declare("revisionableNode", context, { classOf, arrayPaths });
    return nodeField<This, Value>(classOf, options)(target, context);
  };
}

function declare(decorator: string, context: AccessorContext<any, any>, declaration: RevisionableField): void {
  if (context.static) throw new VError(`${decorator} decorator can't be used on static fields`);
  if (typeof context.name !== "string") return;
  const metadata = context.metadata as { [declared]?: Map<string, RevisionableField> };
  ownValue(metadata, declared, (inherited) => new Map(inherited)).set(context.name, declaration);
}

const noFields: RevisionableFields = new Map();

/** Returns the members of a class whose changes can be tracked. */
export function revisionableFieldsOf(Class: Function): RevisionableFields {
  return (Class as any)[metadataSymbol]?.[declared] ?? noFields;
}

/** Returns the paths within a member's value that are arrays whose entries can be changed separately. */
export function arrayPathsIn({ classOf, arrayPaths = [] }: RevisionableField): ReadonlySet<string> {
  const paths = new Set(arrayPaths);
  if (!classOf) return paths;
  for (const [name, inner] of revisionableFieldsOf(classOf())) {
    if (inner.isArray) paths.add(name);
    for (const path of arrayPathsIn(inner)) paths.add(`${name}.${path}`);
  }
  return paths;
}

import { metadataKey } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import { field, type NodeFieldOptions, nodeField } from "../../common/fields.ts";
import type { ModelNode, NodeClass } from "../../common/ModelNode.ts";
import { ownValue } from "../../common/ownValue.ts";

type Accessor<This, Value> = ClassAccessorDecoratorTarget<This, Value>;
type AccessorContext<This, Value> = ClassAccessorDecoratorContext<This, Value>;

/** How a tracked change of properties treats one member of the node that it changes. */
export interface RevisionableField {
  /** The class of the record that the member holds; without one, the member holds a plain value. */
  readonly classOf?: () => NodeClass<any>;
  /** The member holds an array, of which a change may concern single entries. */
  readonly isArray?: boolean;
  /** Where arrays of this kind lie inside the record, beside those that its class declares. */
  readonly arrayPaths?: readonly string[];
}

export interface RevisionableNodeOptions extends NodeFieldOptions, Pick<RevisionableField, "arrayPaths"> {}

type RevisionableFields = ReadonlyMap<string, RevisionableField>;

const declared: unique symbol = Symbol("revisionableFields");
const metadataSymbol: symbol = metadataKey;

/** A `field` whose changes can be tracked: `@revisionable accessor type?: string`. */
export function revisionable<This extends ModelNode, Value>(
  target: Accessor<This, Value>,
  context: AccessorContext<This, Value>,
): ClassAccessorDecoratorResult<This, Value> {
  declare("revisionable", context, {});
  return field(target, context);
}

/** A `field` that holds an array whose changes can be tracked. A change can replace single entries of it. */
export function revisionableArray<This extends ModelNode, Value>(
  target: Accessor<This, Value>,
  context: AccessorContext<This, Value>,
): ClassAccessorDecoratorResult<This, Value> {
  declare("revisionableArray", context, { isArray: true });
  return field(target, context);
}

/** A `nodeField` whose changes can be tracked: `@revisionableNode(() => SectionSize) accessor pgSz`. */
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

/** The members of a class whose changes can be tracked. */
export function revisionableFieldsOf(Class: Function): RevisionableFields {
  return (Class as any)[metadataSymbol]?.[declared] ?? noFields;
}

/** The paths inside a member's value at which a change may concern single entries of an array. */
export function arrayPathsIn({ classOf, arrayPaths = [] }: RevisionableField): ReadonlySet<string> {
  const paths = new Set(arrayPaths);
  if (!classOf) return paths;
  for (const [name, inner] of revisionableFieldsOf(classOf())) {
    if (inner.isArray) paths.add(name);
    for (const path of arrayPathsIn(inner)) paths.add(`${name}.${path}`);
  }
  return paths;
}

import { logger } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import { EgBasedNode } from "./EgBasedNode.ts";
import { EgModelNode } from "./EgModelNode.ts";
import { readAliased } from "./fields.ts";

type Write = (value: unknown) => void;
type NodeClass = typeof EgModelNode;
type SetterContext = ClassAccessorDecoratorContext<any, any> | ClassSetterDecoratorContext<any, any>;
type SetterDecorator = (target: any, context: SetterContext) => any;

/** Returns a decorator for accessors and setters that calls `set` instead of writing the value directly. */
function beforeWrite(set: (owner: EgModelNode, value: unknown, write: Write, name: string) => void): SetterDecorator {
  return (target, { kind, name }) => {
    const inner = kind === "accessor" ? target.set : target;
    function wrapped(this: EgModelNode, value: unknown): void {
      set(this, value, (next) => inner.call(this, next), String(name));
    }
    return kind === "accessor" ? { set: wrapped } : wrapped;
  };
}

/**
 * Accessor decorator for a nested node: `@egPlainSetter accessor style`, or `@egPlainSetter(Style) accessor style` for
 * a single type. Plain data that is assigned becomes a node.
 */
export function egPlainSetter(Class: NodeClass): SetterDecorator;
export function egPlainSetter(target: any, context: SetterContext): any;
export function egPlainSetter(first: any, context?: SetterContext): any {
  if (context) return beforeWrite((owner, value, write) => writeNode(owner, value, write))(first, context);
  return beforeWrite((owner, value, write) => writeNode(owner, value, write, first));
}

function writeNode(owner: EgModelNode, value: unknown, write: Write, Class?: NodeClass): void {
  let node = value;
  if (value && !(value instanceof EgModelNode)) {
    const received = readAliased(Class ?? EgModelNode, Object(value), "_typeName");
    if (Class && received !== undefined && received !== Class._typeName) {
      throw new VError("Not matched typeNames. Expected: {expected}, received: {received}", {
        additional: { expected: Class._typeName, received },
      });
    }
    node = (Class ?? EgModelNode).from(Object(value));
  }
  if (node instanceof EgBasedNode) node.setBase(owner);
  write(node);
}

/** Accessor decorator that keeps the first node. Data that is assigned later updates that node. */
export const egUpdateSetter = beforeWrite((owner, value, write, name) => {
  const current: unknown = (owner as Record<string, any>)[name];
  const place = `${name} of ${owner._typeName}`;
  if (!value) logger.warn(`Try to set undefined for only update field ${place}`, "model");
  else if (current instanceof EgModelNode) current.update(value);
  else if (current === undefined) writeNode(owner, value, write);
  else logger.warn(`Unexpected non ModelNode field for update. Field: ${place}`, "model");
});

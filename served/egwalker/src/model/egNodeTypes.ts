type NodeClass = (abstract new (...args: any[]) => object) & { _typeName: string | undefined };

const classes = new Map<string, NodeClass>();
const names = new WeakMap<NodeClass, string>();

/** Class decorator: snapshots of this type are read with the class from now on. */
export function egNodeType(typeName: string) {
  return (Class: NodeClass, context: ClassDecoratorContext): void => {
    classes.set(typeName, Class);
    names.set(Class, typeName);
    // Static fields get their values after the decorators have run.
    context.addInitializer(() => {
      Class._typeName = typeName;
    });
  };
}

export function egFindNodeType(typeName: string): any {
  return classes.get(typeName);
}
